// Callbacks that end with their owner. Whoever hands out a call that comes later (a delayed call, an answer, the end of
// a flight, an event's handler) ties it to its own life, and once the owner is gone the call does nothing:
//
//     class UIHello : public UIWindow {
//         void OnShow() override { Timer::AddDelayFunc(2, Tied([this] { Close(); })); }
//     };
//
// What such calls are kept in takes a Callback, which accepts no bare lambda that has captured something: it is either
// tied to an owner, or marked as Free, for one that captures only values and handles which look after themselves.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

// A function and the life that it is tied to. It can be called as often as one likes; afterwards it answers with an
// empty value.
template <typename Function>
class TiedCall {
public:
    TiedCall(std::weak_ptr<const void> life, Function function)
        : m_life(std::move(life)), m_function(std::move(function)) {}

    template <typename... Args>
    requires std::invocable<Function&, Args...>
    auto operator()(Args&&... args) const -> std::invoke_result_t<Function&, Args...> {
        using Result = std::invoke_result_t<Function&, Args...>;
        if (m_life.expired()) {
            if constexpr (std::is_void_v<Result>)
                return;
            else
                return Result{};
        }
        return m_function(std::forward<Args>(args)...);
    }

    const std::weak_ptr<const void>& Life() const { return m_life; }

private:
    std::weak_ptr<const void> m_life;
    mutable Function m_function;
};

template <typename Function>
struct FreeCall {
    Function Call;
};

// For a call that may come at any time, because it captures nothing that can go away.
template <typename Function>
FreeCall<Function> Free(Function function) {
    return {std::move(function)};
}

// The base of everything that hands out such calls: windows, managers, states.
class Living {
public:
    Living() = default;
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    // The function, tied to this object.
    template <typename Function>
    TiedCall<Function> Tied(Function function) const {
        return {m_life, std::move(function)};
    }
    // Ends all calls that were tied so far, before the object itself is gone.
    void EndCalls() { m_life = std::make_shared<char>(); }

private:
    std::shared_ptr<const void> m_life = std::make_shared<char>();
};

template <typename Signature>
class Callback;

// A call that is kept until later. Empty until something is put in: then nothing happens, as when its owner is gone.
template <typename Result, typename... Args>
class Callback<Result(Args...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <typename Function>
    Callback(TiedCall<Function> call) : m_life(call.Life()), m_isTied(true), m_function(std::move(call)) {}
    template <typename Function>
    Callback(FreeCall<Function> call) : m_function(std::move(call.Call)) {}
    // A function, or a lambda without captures.
    template <typename Function>
    requires(std::is_invocable_v<Function&, Args...> && (std::is_empty_v<Function> || std::is_pointer_v<Function>))
        Callback(Function function)
        : m_function(std::move(function)) {}

    explicit operator bool() const { return static_cast<bool>(m_function); }
    // Its owner is gone: nothing will ever happen.
    bool Ended() const { return m_isTied && m_life.expired(); }
    Result operator()(Args... args) const { return m_function ? m_function(std::forward<Args>(args)...) : Result(); }

private:
    std::weak_ptr<const void> m_life;
    bool m_isTied = false;
    std::function<Result(Args...)> m_function;
};

// The usual kind: nothing in, nothing out.
using Call = Callback<void()>;

}  // namespace engine

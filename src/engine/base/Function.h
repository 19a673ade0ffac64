// A call to make later, as std::function is one, but with room for 64 bytes of captures in itself: what is started and
// ended while a level plays takes nothing from the heap. Copies of a larger one share what it captured.
#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

template <typename Signature>
class Function;

template <typename Result, typename... Arguments>
class Function<Result(Arguments...)> {
public:
    Function() = default;
    Function(std::nullptr_t) {}

    template <typename Callable, typename Kept = std::decay_t<Callable>>
    requires(!std::is_same_v<Kept, Function> && std::is_invocable_r_v<Result, Kept&, Arguments...>)
        Function(Callable&& callable) {
        // An empty function of another type makes an empty one.
        if constexpr (requires { callable.operator bool(); })
            if (!callable) return;
        if constexpr (sizeof(Kept) > Room || alignof(Kept) > alignof(std::max_align_t) ||
                      !std::is_nothrow_move_constructible_v<Kept>) {
            const auto shared = std::make_shared<Kept>(std::forward<Callable>(callable));
            Keep([shared](Arguments... arguments) -> Result {
                return (*shared)(std::forward<Arguments>(arguments)...);
            });
        } else {
            Keep(Kept(std::forward<Callable>(callable)));
        }
    }

    Function(const Function& other) : m_kind(other.m_kind) {
        if (m_kind != nullptr) m_kind->copy(m_captures, other.m_captures);
    }
    Function(Function&& other) noexcept : m_kind(std::exchange(other.m_kind, nullptr)) {
        if (m_kind != nullptr) m_kind->move(m_captures, other.m_captures);
    }
    Function& operator=(const Function& other) { return *this = Function(other); }
    Function& operator=(Function&& other) noexcept {
        if (this == &other) return *this;
        // What it held goes last, since that may be what runs.
        Function old(std::move(*this));
        m_kind = std::exchange(other.m_kind, nullptr);
        if (m_kind != nullptr) m_kind->move(m_captures, other.m_captures);
        return *this;
    }
    ~Function() {
        if (m_kind != nullptr) m_kind->destroy(m_captures);
    }

    explicit operator bool() const { return m_kind != nullptr; }
    // An empty one must not be called.
    Result operator()(Arguments... arguments) const {
        return m_kind->call(m_captures, std::forward<Arguments>(arguments)...);
    }

private:
    static constexpr size_t Room = 64;

    struct Kind {
        Result (*call)(std::byte*, Arguments...);
        void (*copy)(std::byte* to, const std::byte* from);
        void (*move)(std::byte* to, std::byte* from) noexcept;  // and destroys what is left
        void (*destroy)(std::byte*) noexcept;
    };

    template <typename Kept>
    static Kept& As(std::byte* captures) {
        return *reinterpret_cast<Kept*>(captures);
    }

    template <typename Kept>
    static constexpr Kind KindOf{
        [](std::byte* captures, Arguments... arguments) -> Result {
            return static_cast<Result>(As<Kept>(captures)(std::forward<Arguments>(arguments)...));
        },
        [](std::byte* to, const std::byte* from) { ::new (to) Kept(As<Kept>(const_cast<std::byte*>(from))); },
        [](std::byte* to, std::byte* from) noexcept {
            ::new (to) Kept(std::move(As<Kept>(from)));
            As<Kept>(from).~Kept();
        },
        [](std::byte* captures) noexcept { As<Kept>(captures).~Kept(); }};

    template <typename Kept>
    void Keep(Kept callable) {
        static_assert(sizeof(Kept) <= Room);
        ::new (m_captures) Kept(std::move(callable));
        m_kind = &KindOf<Kept>;
    }

    const Kind* m_kind = nullptr;
    alignas(std::max_align_t) mutable std::byte m_captures[Room];
};

}  // namespace engine

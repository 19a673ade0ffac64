// A call to make later, kept without heap. What it captures must be plain data: pointers, cells, numbers.
#pragma once

#include <cstddef>
#include <new>
#include <type_traits>
#include <utility>

class LevelCall {
public:
    LevelCall() = default;

    template <typename Action>
    requires(!std::is_same_v<std::decay_t<Action>, LevelCall> && std::is_invocable_v<const Action&>)
        LevelCall(Action action) {
        static_assert(std::is_trivially_copyable_v<Action> && sizeof(Action) <= Room, "capture less");
        ::new (static_cast<void*>(m_captures)) Action(action);
        m_run = [](const void* captures) { (*static_cast<const Action*>(captures))(); };
    }

    explicit operator bool() const { return m_run != nullptr; }
    void operator()() const {
        if (m_run != nullptr) m_run(m_captures);
    }

private:
    static constexpr size_t Room = 48;

    void (*m_run)(const void*) = nullptr;
    alignas(std::max_align_t) std::byte m_captures[Room] = {};
};

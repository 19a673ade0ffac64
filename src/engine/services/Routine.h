// Routines: functions that go on over several frames. A routine is a coroutine that answers `Routine`:
//
//     Routine Blink(Ref<Label> label) {
//         for (int i = 0; i < 3; ++i) {
//             label->SetEnabled(false);
//             co_await NextFrame();
//             label->SetEnabled(true);
//             co_await Seconds(0.5);
//         }
//     }
//     RunningRoutine blink = Routines::Start(Blink(label));
//
// Take parameters by value: the caller is gone when the routine goes on. A lambda with captures is started by handing
// over the lambda itself, Routines::Start([=]() -> Routine { ... }), which keeps the captures alive.
#pragma once

#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace engine {

struct RoutineAwaiter;
struct RoutineTask;

class [[nodiscard]] Routine {
public:
    struct promise_type {
        RoutineTask* Task = nullptr;
        std::exception_ptr Failure;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { Failure = std::current_exception(); }
    };
    using Frame = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept : m_frame(std::exchange(other.m_frame, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(m_frame, other.m_frame);
        return *this;
    }
    ~Routine() {
        if (m_frame) m_frame.destroy();
    }

    // Inside another routine, `co_await Other()` runs the other to its end first; its exception comes out here.
    RoutineAwaiter operator co_await() &&;

private:
    friend struct RoutineTask;
    explicit Routine(Frame frame) : m_frame(frame) {}
    Frame m_frame;
};

// What a routine can wait for. Each is a value for co_await.
struct RoutineWait {
    enum class Kind { NextFrame, EndOfFrame, Seconds };
    Kind Until = Kind::NextFrame;
    double Duration = 0;

    bool await_ready() const noexcept { return false; }
    void await_suspend(Routine::Frame frame) const;
    void await_resume() const noexcept {}
};
inline RoutineWait NextFrame() {
    return {};
}
// After the frame has been drawn.
inline RoutineWait EndOfFrame() {
    return {RoutineWait::Kind::EndOfFrame};
}
// Engine time; at least one frame.
inline RoutineWait Seconds(double seconds) {
    return {RoutineWait::Kind::Seconds, seconds};
}

// A started routine, for whoever may stop it. Dropping this changes nothing.
class RunningRoutine {
public:
    RunningRoutine() = default;
    bool Running() const;
    // Ends the routine where it waits (its local objects are destroyed); a routine may stop itself and then ends at its
    // next wait. Nothing happens when it has ended.
    void Stop();

private:
    friend struct RoutineTask;
    std::weak_ptr<RoutineTask> m_task;
};

namespace Routines {

// Runs the routine's first part inside this call, then one part a frame. An exception is logged and ends the routine.
RunningRoutine Start(Routine routine);
RunningRoutine StartFunction(std::function<Routine()> function);
template <typename Function>
requires std::same_as<std::invoke_result_t<Function&>, Routine> RunningRoutine Start(Function function) {
    return StartFunction(std::move(function));
}

// Resumes what waits for this frame, in the order of starting. The main loop calls it once a frame, after the frame
// steps; Time::Advance must come first in a frame.
void Step();
// Resumes what waits for the end of the frame. The main loop calls it after drawing.
void EndFrame();
// Those that haven't ended.
int Running();
// Stops every routine, at the end of the program.
void StopAll();

}  // namespace Routines

struct RoutineAwaiter {
    Routine Inner;
    std::exception_ptr Failure;

    bool await_ready() const noexcept { return false; }
    void await_suspend(Routine::Frame outer);
    void await_resume() const {
        if (Failure) std::rethrow_exception(Failure);
    }
};
inline RoutineAwaiter Routine::operator co_await() && {
    return RoutineAwaiter{std::move(*this), nullptr};
}

}  // namespace engine

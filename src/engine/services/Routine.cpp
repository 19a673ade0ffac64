#include "engine/services/Routine.h"

#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"

namespace engine {

// One started routine with the routines that it waits for, the innermost last.
struct RoutineTask {
    struct Level {
        Routine routine;
        RoutineAwaiter* awaiter = nullptr;  // in the routine that waits for this one
    };

    std::function<Routine()> function;  // outlives the frames made from it
    std::vector<Level> levels;
    RoutineWait wait;
    double wakeTime = 0;
    int waitingSinceFrame = 0;
    bool running = false;
    bool stopped = false;

    static RunningRoutine HandleOf(const std::shared_ptr<RoutineTask>& task) {
        RunningRoutine handle;
        handle.m_task = task;
        return handle;
    }

    void Enter(Routine routine, RoutineAwaiter* awaiter) {
        if (!routine.m_frame) throw Error("an empty routine can't run");
        routine.m_frame.promise().Task = this;
        levels.push_back({std::move(routine), awaiter});
    }

    bool Ended() const { return levels.empty(); }

    // Runs until the routine waits for a frame or has ended.
    void Resume() {
        running = true;
        while (!levels.empty() && !stopped) {
            const size_t depth = levels.size();
            const Routine::Frame frame = levels.back().routine.m_frame;
            frame.resume();
            if (levels.size() > depth) continue;  // it waits for another routine, whose first part runs now
            if (!frame.done()) break;
            const Level ended = std::move(levels.back());
            levels.pop_back();
            const std::exception_ptr failure = frame.promise().Failure;
            if (ended.awaiter != nullptr)
                ended.awaiter->Failure = failure;
            else if (failure)
                Guard("routine", [&] { std::rethrow_exception(failure); });
        }
        running = false;
        if (stopped) Clear();
    }

    void Stop() {
        stopped = true;
        if (!running) Clear();
    }

    void Clear() {
        while (!levels.empty()) {
            const Level ended = std::move(levels.back());  // its destructors may stop this task again
            levels.pop_back();
        }
    }
};

namespace {

struct RoutineState {
    std::vector<std::shared_ptr<RoutineTask>> tasks;
};

RoutineState& TheRoutines() {
    static RoutineState state;
    return state;
}

template <typename Condition>
void ResumeWhere(Condition due) {
    auto& tasks = TheRoutines().tasks;
    // Routines started meanwhile stand behind `count` and have had their part of this frame.
    const size_t count = tasks.size();
    for (size_t i = 0; i < count && i < tasks.size(); ++i) {
        const std::shared_ptr<RoutineTask> task = tasks[i];
        if (!task->Ended() && !task->running && due(*task)) task->Resume();
    }
    std::erase_if(tasks, [](const auto& task) { return task->Ended() && !task->running; });
}

RunningRoutine StartTask(std::shared_ptr<RoutineTask> task, Routine routine) {
    task->Enter(std::move(routine), nullptr);
    TheRoutines().tasks.push_back(task);
    task->Resume();
    return RoutineTask::HandleOf(task);
}

}  // namespace

void RoutineWait::await_suspend(Routine::Frame frame) const {
    RoutineTask& task = *frame.promise().Task;
    task.wait = *this;
    task.waitingSinceFrame = Time::FrameCount();
    task.wakeTime = Time::SinceStart() + Duration;
}

void RoutineAwaiter::await_suspend(Routine::Frame outer) {
    outer.promise().Task->Enter(std::move(Inner), this);
}

bool RunningRoutine::Running() const {
    const auto task = m_task.lock();
    return task && !task->Ended() && !task->stopped;
}

void RunningRoutine::Stop() {
    if (const auto task = m_task.lock()) task->Stop();
}

RunningRoutine Routines::Start(Routine routine) {
    return StartTask(std::make_shared<RoutineTask>(), std::move(routine));
}

RunningRoutine Routines::StartFunction(std::function<Routine()> function) {
    auto task = std::make_shared<RoutineTask>();
    task->function = std::move(function);
    Routine routine = task->function();
    return StartTask(std::move(task), std::move(routine));
}

void Routines::Step() {
    ResumeWhere([](const RoutineTask& task) {
        return task.wait.Until != RoutineWait::Kind::EndOfFrame && task.waitingSinceFrame != Time::FrameCount() &&
               (task.wait.Until == RoutineWait::Kind::NextFrame || Time::SinceStart() >= task.wakeTime);
    });
}

void Routines::EndFrame() {
    ResumeWhere([](const RoutineTask& task) { return task.wait.Until == RoutineWait::Kind::EndOfFrame; });
}

int Routines::Running() {
    return static_cast<int>(
        std::ranges::count_if(TheRoutines().tasks, [](const auto& task) { return !task->Ended(); }));
}

void Routines::StopAll() {
    for (const auto& task : std::vector(TheRoutines().tasks)) task->Stop();
    std::erase_if(TheRoutines().tasks, [](const auto& task) { return !task->running; });
}

}  // namespace engine

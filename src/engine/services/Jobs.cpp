/*
 * Runs work on threads of its own and leaves the completions to the caller of Pump. One list of
 * jobs under one mutex ties the parts together: Run adds an entry, Work marks it ended, Pump takes
 * it out and calls its completion. Threads are joined with the mutex released, because Work needs
 * it to finish.
 */
#include "engine/services/Jobs.h"

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/base/Errors.h"

namespace engine {

namespace {

struct Job {
    Call done;
    bool ended = false;
    // Declared last, so destroyed first: its destructor joins the thread while `ended` still
    // exists for Work to set.
    std::jthread thread;
};

struct JobState {
    std::mutex mutex;
    std::condition_variable ended;
    // Work keeps a reference to its entry; splicing and swapping a list leave the entries where
    // they are.
    std::list<Job> jobs;
    int running = 0;
};

JobState& TheJobs() {
    static JobState state;
    return state;
}

thread_local std::stop_token t_stop;

void Work(std::stop_token stop, const std::function<void()>& work, Job& job) {
    t_stop = std::move(stop);
    Guard("job", work);
    JobState& state = TheJobs();
    std::lock_guard lock(state.mutex);
    job.ended = true;
    --state.running;
    state.ended.notify_all();
}

}  // namespace

void Jobs::Run(std::function<void()> work, Call done) {
    JobState& state = TheJobs();
    std::lock_guard lock(state.mutex);
    Job& job = state.jobs.emplace_back();
    job.done = std::move(done);
    if (!work) {
        job.ended = true;
        return;
    }
    try {
        // The thread ends with the lock, so it can't be done before it is stored.
        job.thread =
            std::jthread([&job, work = std::move(work)](std::stop_token stop) { Work(std::move(stop), work, job); });
    } catch (...) {
        state.jobs.pop_back();
        throw;
    }
    ++state.running;
}

bool Jobs::Stopping() {
    return t_stop.stop_requested();
}
std::stop_token Jobs::StopToken() {
    return t_stop;
}

void Jobs::Pump() {
    JobState& state = TheJobs();
    std::list<Job> ended;
    {
        std::lock_guard lock(state.mutex);
        for (auto job = state.jobs.begin(); job != state.jobs.end();) {
            const auto next = std::next(job);
            if (job->ended) ended.splice(ended.end(), state.jobs, job);
            job = next;
        }
    }
    while (!ended.empty()) {
        const Call done = std::move(ended.front().done);
        // Joins the thread before the completion runs. The lock is free by now, so a completion
        // may call Run.
        ended.pop_front();
        if (done) Guard("completion of a job", done);
    }
}

int Jobs::Running() {
    std::lock_guard lock(TheJobs().mutex);
    return TheJobs().running;
}

bool Jobs::Wait(double seconds) {
    JobState& state = TheJobs();
    std::unique_lock lock(state.mutex);
    return state.ended.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return state.running == 0; });
}

void Jobs::Shutdown() {
    JobState& state = TheJobs();
    std::list<Job> jobs;
    // A job may start others while it ends.
    do {
        // Joins the jobs of the round before, outside the lock. All of them were asked to stop
        // first, so they wind down side by side.
        jobs.clear();
        std::lock_guard lock(state.mutex);
        jobs.swap(state.jobs);
        for (Job& job : jobs) job.thread.request_stop();
    } while (!jobs.empty());
}

}  // namespace engine

// Background jobs: work on a thread of its own, its completion on the main thread.
#pragma once

#include <functional>
#include <stop_token>

#include "engine/base/Life.h"

namespace engine::Jobs {

// Starts `work` on a new thread. `done` runs on the main thread, in a later Pump, also after `work` has thrown (the
// exception is logged). Either may be empty; without work, `done` simply waits for the next Pump. Callable from any
// thread.
void Run(std::function<void()> work, Call done = {});

// For long or waiting work: whether the program is ending and the work should return soon; and what tells it.
bool Stopping();
std::stop_token StopToken();

// Runs the completions of the jobs that have ended, in the order in which the jobs were started. The main loop calls it
// once a frame. What a completion starts is completed in a later call.
void Pump();

// Jobs whose work still runs.
int Running();

// Waits, at most so many seconds of real time, until no job's work is running. Answers whether none is.
bool Wait(double seconds);

// The end of the program: tells all jobs to stop, joins them and drops their completions.
void Shutdown();

}  // namespace engine::Jobs

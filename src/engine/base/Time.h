// Every clock of the game. All of them can be handed in, so that a test plays an hour in a second.
#pragma once

#include <functional>

#include "engine/base/DateTime.h"

namespace engine::Time {

// Seconds of the running frame (at most 0.1), and their sum since the start: the engine's time.
double FrameTime();
double SinceStart();
// Seconds since the start by the machine's clock, not capped.
double RealTime();
// Seconds since the device was switched on, also those in which it sleeps. Nobody can set this clock.
double Uptime();
int FrameCount();
constexpr double FixedStep = 0.02;

DateTime Now();     // the device's local wall clock
DateTime UtcNow();  // its wall clock in UTC

// The main loop calls it once a frame. A test does the same. While the game stands still, so does their sum.
void Advance(double seconds, bool standsStill = false);
// From the next frame on the engine's time runs so many times as fast as the machine's; 1 at the start.
void SetScale(double scale);

// Replaces the wall clock and the real time. Empty functions restore the machine's own; but without one for the uptime,
// that goes with a wall clock that was replaced.
struct Source {
    std::function<DateTime()> UtcNow;
    std::function<TimeSpan()> LocalOffset;  // local time less UTC
    std::function<double()> RealTime;
    std::function<double()> Uptime = {};
};
void SetSource(Source source);

// Puts frame time, frame count and engine time back to zero, and the scale to 1.
void Reset();

}  // namespace engine::Time

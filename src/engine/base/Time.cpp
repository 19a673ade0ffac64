/*
 * Keeps the engine's clocks in one shared state. Frame time, its sum and the frame count move only
 * when Advance is called; the other clocks are read afresh at each call, from the functions given
 * to SetSource or else from the system.
 */
#include "engine/base/Time.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace engine {

namespace {

constexpr double LongestFrame = 0.1;

struct TimeState {
    double frameTime = 0;
    double sinceStart = 0;
    int frameCount = 0;
    double scale = 1;
    Time::Source source;
};

// Made at first use, so it is ready even for static objects of other files.
TimeState& TheTime() {
    static TimeState state;
    return state;
}

TimeSpan LocalOffset() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return TimeSpan(local.tm_gmtoff * TimeSpan::PerSecond);
}

}  // namespace

double Time::FrameTime() {
    return TheTime().frameTime;
}
double Time::SinceStart() {
    return TheTime().sinceStart;
}
int Time::FrameCount() {
    return TheTime().frameCount;
}

double Time::RealTime() {
    if (TheTime().source.RealTime) return TheTime().source.RealTime();
    // Counts from the first call that gets here, which returns about 0.
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double Time::Uptime() {
    const Source& source = TheTime().source;
    if (source.Uptime) return source.Uptime();
    // Counted from a default DateTime, so only the difference between two readings means anything.
    if (source.UtcNow) return (source.UtcNow() - DateTime()).TotalSeconds();
    // On Linux CLOCK_MONOTONIC would stand still while the device sleeps; this one doesn't.
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

DateTime Time::UtcNow() {
    if (TheTime().source.UtcNow) return TheTime().source.UtcNow();
    const auto since = std::chrono::system_clock::now().time_since_epoch();
    // A tick is 100 nanoseconds, hence the division.
    return DateTime(DateTime::UnixEpochTicks +
                    std::chrono::duration_cast<std::chrono::nanoseconds>(since).count() / 100);
}

DateTime Time::Now() {
    return UtcNow() + (TheTime().source.LocalOffset ? TheTime().source.LocalOffset() : LocalOffset());
}

void Time::Advance(double seconds, bool standsStill) {
    TimeState& state = TheTime();
    // The cap comes before the scale: 0.5 seconds at scale 2 make a frame of 0.2. A clock that
    // went backwards counts as 0.
    state.frameTime = std::clamp(seconds, 0.0, LongestFrame) * state.scale;
    // Frame time and frame count go on even while the sum stands still.
    if (!standsStill) state.sinceStart += state.frameTime;
    ++state.frameCount;
}

void Time::SetScale(double scale) {
    TheTime().scale = scale;
}

void Time::SetSource(Source source) {
    TheTime().source = std::move(source);
}

void Time::Reset() {
    // The source stays; SetSource({}) brings back the machine's clocks.
    TheTime().frameTime = TheTime().sinceStart = 0;
    TheTime().frameCount = 0;
    TheTime().scale = 1;
}

}  // namespace engine

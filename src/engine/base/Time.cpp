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

TimeState& State() {
    static TimeState state;
    return state;
}

TimeSpan LocalOffset() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return {local.tm_gmtoff * TimeSpan::PerSecond};
}

}  // namespace

double Time::FrameTime() {
    return State().frameTime;
}
double Time::SinceStart() {
    return State().sinceStart;
}
int Time::FrameCount() {
    return State().frameCount;
}

double Time::RealTime() {
    if (State().source.RealTime) return State().source.RealTime();
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

DateTime Time::UtcNow() {
    if (State().source.UtcNow) return State().source.UtcNow();
    const auto since = std::chrono::system_clock::now().time_since_epoch();
    return {DateTime::UnixEpochTicks + std::chrono::duration_cast<std::chrono::nanoseconds>(since).count() / 100};
}

DateTime Time::Now() {
    return UtcNow() + (State().source.LocalOffset ? State().source.LocalOffset() : LocalOffset());
}

void Time::Advance(double seconds, bool standsStill) {
    TimeState& state = State();
    state.frameTime = std::clamp(seconds, 0.0, LongestFrame) * state.scale;
    if (!standsStill) state.sinceStart += state.frameTime;
    ++state.frameCount;
}

void Time::SetScale(double scale) {
    State().scale = scale;
}

void Time::SetSource(Source source) {
    State().source = std::move(source);
}

void Time::Reset() {
    State().frameTime = State().sinceStart = 0;
    State().frameCount = 0;
    State().scale = 1;
}

}  // namespace engine

#include "play/LevelClock.h"

#include <algorithm>

#include "engine/base/Errors.h"

namespace {

// No level waits for more calls than this, so asking for one takes nothing from the heap.
constexpr int WaitingCallRoom = 256;

// An animation moves in the frame that starts it, so its picture is a frame ahead of the clock. The call must not come
// later than the end of the picture, or there would be nothing to see for a moment.
constexpr float LongestFrame = 0.034f;

}  // namespace

LevelClock::LevelClock() {
    m_delayCalls.reserve(WaitingCallRoom);
    m_endCalls.reserve(WaitingCallRoom);
    Restart();
}

void LevelClock::Restart() {
    m_steps = StepsPerSecond;
    m_ahead = 0;
}

bool LevelClock::TakeStep() {
    // The small part makes up for sums of decimal fractions that end just below a whole step.
    if (m_ahead < 1 - 1e-6) return false;
    m_ahead = std::max(m_ahead - 1, 0.0);
    ++m_steps;
    return true;
}

void LevelClock::AddDelayFunc(float seconds, LevelCall call) {
    if (seconds == 0)
        call();
    else
        m_delayCalls.push_back({Now() + seconds, call});
}

void LevelClock::WhenEnded(float seconds, LevelCall call) {
    m_endCalls.push_back({Now() + std::max(seconds - LongestFrame, 0.0f), call});
}

void LevelClock::RunDueCalls() {
    RunFirstDue(m_delayCalls);
    while (RunFirstDue(m_endCalls)) {
    }
}

bool LevelClock::RunFirstDue(std::vector<WaitingCall>& calls) const {
    const double now = Now();
    const auto first = std::ranges::find_if(calls, [now](const WaitingCall& waiting) { return waiting.time < now; });
    if (first == calls.end()) return false;
    const LevelCall call = first->call;
    calls.erase(first);
    engine::Guard("call of the level", call);
    return true;
}

void LevelClock::ForgetCalls() {
    m_delayCalls.clear();
    m_endCalls.clear();
}

#include "play/LevelClock.h"

#include <algorithm>
#include <cmath>

#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"

namespace {

// No level waits for more calls than this, so asking for one takes nothing from the heap.
constexpr int WaitingCallRoom = 256;

constexpr double FirstTime = 1;
// Its times are whole multiples of one part in so many of a second, which hides how the game clock's sums were rounded.
constexpr double Grid = 1 << 20;

}  // namespace

LevelClock::LevelClock() {
    m_delayCalls.reserve(WaitingCallRoom);
    m_endCalls.reserve(WaitingCallRoom);
}

double LevelClock::Now() const {
    return std::nearbyint((Timer::s_currentGameTime - m_start) * Grid) / Grid;
}

void LevelClock::Set(double time) {
    m_start = Timer::s_currentGameTime - time;
    m_stepsStart = time;
    m_steps = 0;
}

void LevelClock::Restart() {
    Set(FirstTime);
}

void LevelClock::RoundUp(double unit) {
    Set(std::ceil(Now() / unit) * unit);
}

int LevelClock::TakeDueSteps() {
    // The small part makes up for sums of decimal fractions that end just below a whole step.
    const int steps = static_cast<int>((Now() - m_stepsStart) / engine::Time::FixedStep + 1e-3);
    return steps - std::exchange(m_steps, steps);
}

void LevelClock::AddDelayFunc(float seconds, LevelCall call) {
    if (seconds == 0)
        call();
    else
        m_delayCalls.push_back({Now() + seconds, call});
}

void LevelClock::WhenEnded(float seconds, LevelCall call) {
    m_endCalls.push_back({Now() + seconds, call});
}

void LevelClock::RunDueCalls() {
    // The game clock may have stood still.
    if (std::exchange(m_callsRunAt, Now()) == Now()) return;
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

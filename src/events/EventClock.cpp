/*
 * Gives the events the stored moment while the clock is held, and otherwise the running time.
 */
#include "events/EventClock.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/Stored.h"

namespace {

constexpr engine::DateTime Runs;

Stored<engine::DateTime> s_held{"EventClockHeld"};

}  // namespace

engine::DateTime EventClock::Now() {
    const engine::DateTime now = GlobalVars::TimeNow();
    // A clock set back behind the held moment counts.
    return s_held == Runs ? now : std::min(s_held.Get(), now);
}

void EventClock::Hold() {
    s_held = GlobalVars::TimeNow();
}
void EventClock::Release() {
    if (s_held.Get() != Runs) s_held = Runs;
}

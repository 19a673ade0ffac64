// The clock of a running level, its fixed steps, and the calls that wait on it. It goes with the game clock, but starts
// anew with every level, and a swap on a resting board sets it to a round time. So a game depends on its seed and its
// moves alone, and not on when they are made.
#pragma once

#include <vector>

#include "board/LevelCall.h"

class LevelClock {
public:
    LevelClock();

    // Seconds. Never 0, which stands for "never" where the rules keep a time.
    double Now() const;
    // For a new level.
    void Restart();
    // Moves the clock on to the next whole multiple of so many seconds; the fixed steps are counted from there.
    void RoundUp(double unit);
    // How many fixed steps have become due since the last question.
    int TakeDueSteps();

    // Makes the call after so many seconds; at once, inside this call, for 0. At most one such call is made a frame, in
    // the order in which they were asked for.
    void AddDelayFunc(float seconds, LevelCall call);
    // Makes the call when an animation of this length has ended: never inside this call, also for a length of 0.
    void WhenEnded(float seconds, LevelCall call);
    // Once a frame: makes the first delayed call that is due, and those of all ended animations.
    void RunDueCalls();
    void ForgetCalls();

private:
    struct WaitingCall {
        double time = 0;
        LevelCall call;
    };

    void Set(double time);
    // False when none is due.
    bool RunFirstDue(std::vector<WaitingCall>& calls) const;

    double m_start = 0;  // on the game clock
    double m_stepsStart = 0;
    int m_steps = 0;
    std::vector<WaitingCall> m_delayCalls;
    std::vector<WaitingCall> m_endCalls;
    double m_callsRunAt = 0;
};

// The clock of a running level, and the calls that wait on it. It goes in whole steps of 1/60 s, of which a frame
// brings as many as are due, and starts anew with every level. So a game depends on its seed and on the steps in which
// the player moves, and on no frame rate; only the picture moves on between two steps.
#pragma once

#include <vector>

#include "board/LevelCall.h"

class LevelClock {
public:
    LevelClock();

    // Seconds. Never 0, which stands for "never" where the rules keep a time.
    double Now() const { return m_steps * StepTime; }
    // The same for the picture: up to a step later.
    double PictureTime() const { return Now() + m_ahead * StepTime; }
    // For a new level.
    void Restart();

    // A frame has taken so many seconds.
    void AddFrame(double seconds) { m_ahead += seconds * StepsPerSecond; }
    // Goes on by one step; false when none is due.
    bool TakeStep();

    // Makes the call after so many seconds; at once, inside this call, for 0. At most one such call is made a step, in
    // the order in which they were asked for.
    void AddDelayFunc(float seconds, LevelCall call);
    // Makes the call when an animation of this length has ended: never inside this call, also for a length of 0.
    void WhenEnded(float seconds, LevelCall call);
    // Once a step: makes the first delayed call that is due, and those of all ended animations.
    void RunDueCalls();
    void ForgetCalls();

private:
    static constexpr int StepsPerSecond = 60;
    // A binary fraction a hair longer than 1/60 s: so many steps make the same difference of times at any moment.
    static constexpr double StepTime = ((1 << 26) / StepsPerSecond + 1) / 0x1p26;

    struct WaitingCall {
        double time = 0;
        LevelCall call;
    };

    // False when none is due.
    bool RunFirstDue(std::vector<WaitingCall>& calls) const;

    int m_steps = 0;
    double m_ahead = 0;  // steps, mostly a part of one
    std::vector<WaitingCall> m_delayCalls;
    std::vector<WaitingCall> m_endCalls;
};

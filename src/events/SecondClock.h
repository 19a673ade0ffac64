// For what the heads-up display asks in every step, and that need not be looked up so often.
#pragma once

#include "core/Timer.h"

class SecondClock {
public:
    // True once a second.
    bool IsDue() {
        const double now = Timer::GetSysTimeSinceStartUp();
        if (now < m_next) return false;
        m_next = now + 1;
        return true;
    }

private:
    double m_next = 0;
};

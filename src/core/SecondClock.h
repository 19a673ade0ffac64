// For what is asked in every frame or step, and need not be looked up so often.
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

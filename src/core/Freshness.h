// Whether an answer of the back end is still good. Its time passes while the game sleeps, too.
//
//     if (m_freshness.Lasts()) return;
//     …
//     m_freshness = Freshness::Begin();
#pragma once

#include "engine/base/Time.h"

class Freshness {
public:
    static Freshness Begin(double seconds = 60) {
        Freshness begun;
        begun.m_end = engine::Time::Uptime() + seconds;
        return begun;
    }
    // False where it has never begun.
    bool Lasts() const { return engine::Time::Uptime() < m_end; }

private:
    double m_end = 0;
};

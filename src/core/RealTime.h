// The clock that runs on whatever the game does: seconds since the start, and of the last frame.
#pragma once

#include "engine/base/Time.h"

class RealTime {
public:
    static double time() { return engine::Time::RealTime(); }
    static double deltaTime() { return engine::Time::FrameTime(); }
};

// The activities that tables describe.
#pragma once

#include "core/BaseManager.h"
#include "events/LuckyDraw.h"

class ActivityManager : public Manager<ActivityManager> {
public:
    LuckyDraw Draw;
};

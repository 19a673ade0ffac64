// What the operator announces in tables: activities with their times, tasks for seven days and for one day, a chain of
// missions, and the lucky draw. Most of them have no window of their own.
#pragma once

#include "core/BaseManager.h"
#include "events/DailyActivity.h"
#include "events/DrawGifts.h"
#include "events/LevelActivity.h"
#include "events/LuckyDraw.h"
#include "events/PhoneFareMissions.h"
#include "events/TimeActivities.h"

class ActivityManager : public Manager<ActivityManager> {
public:
    // The cloud has brought what the player did elsewhere.
    void GetNewProgress() { Levels.RefreshLevelState(); }

    LevelActivity Levels;
    TimeActivities Times;
    DailyActivity Daily;
    PhoneFareMissions Missions{Times.IsPhoneFareActivityOpen()};
    LuckyDraw Draw;
    DrawGifts Gifts{Times, Draw};
};

// The Halloween festival: two pages of levels, and a present at the end of each. A loss costs energy and leads back to
// the page's first level; after the last one the road begins anew.
#pragma once

#include "events/FestivalActivity.h"

class HalloweenActivity : public FestivalActivity {
public:
    HalloweenActivity();

    void ShowFestivalMap() override;
    void CloseFestivalMap() override;
    void LevelFail() override;
    int StageAfterLoss() const override;
    void AllLevelFinished() override;

    // The next level is the first of a further page.
    bool NeedSwitchMap() const;
    // The page to show, from 0: that of the next level, but while a present waits, still the one that it was won on.
    int GetCurrentMap() const;
};

// What waits at one of the three stages that pay, as a tap on its board on the map asks; the others are a step away.
#pragma once

#include "engine/base/DateTime.h"
#include "ui/UIWindow.h"

class UITimeStageInfo : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    bool HasEnded() override { return TimeLeft() <= engine::TimeSpan(); }

    // Shows that stage; before the window is popped up.
    void RefreshRewards(int stage);

    // Also for the other window of the event: the time to its end, and the row of so many rewards in its middle.
    static engine::TimeSpan TimeLeft();
    static void PlaceRow(engine::Object window, size_t rewards);

private:
    void Step(int by);

    int m_currentIndex = 0;  // the target that is shown
};

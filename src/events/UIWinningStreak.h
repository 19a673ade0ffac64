// The winning streak on the map: its arrow turns to the level that was reached, whose pieces wait for the next stage.
#pragma once

#include "ui/UIWindow.h"

class UIWinningStreak : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    bool IsOver() override;
    bool HasEnded() override;

private:
    void OnClickContinue();

    engine::Object arrow;
    int lastLevel = 0;  // shown the last time
};

// Beside the window before a level, while the key of the treasure hunt waits: how many levels are left to it, and how
// long it waits.
#pragma once

#include "core/GlobalVars.h"
#include "ui/UIWindow.h"

class UIChasingTip : public UIWindow {
public:
    // Whether the key waits behind that stage.
    static bool IsDue(int stage);

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }
    bool HasEnded() override { return !IsDue(GlobalVars::CurStageNum); }
};

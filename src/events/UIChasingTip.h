// Beside the window before a level, while the key of the treasure hunt waits: how many levels are left to it, and how
// long it waits.
#pragma once

#include "ui/UIWindow.h"

class UIChasingTip : public UIWindow {
public:
    // Whether the chosen level leads to the key.
    static bool IsDue();

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }
    bool HasEnded() override { return !IsDue(); }
};

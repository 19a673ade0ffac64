// Announces the Halloween festival, and says good-bye when all its presents have been taken.
#pragma once

#include "ui/UIWindow.h"

class UIHalloweenPush : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    bool IsOver() override;
    bool HasEnded() override;
    void OnCloseWindow() override;

private:
    void OnClickSure();
};

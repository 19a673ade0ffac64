// Announces the Christmas festival. On its map the same window explains it.
#pragma once

#include "ui/UIWindow.h"

class UIChristmasPush : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    bool IsOver() override;
    bool HasEnded() override;

private:
    void OnClickSure();
};

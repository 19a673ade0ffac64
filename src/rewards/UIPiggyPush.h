// Reminds the player of a piggy bank that waits to be opened.
#pragma once

#include "ui/UIWindow.h"

class UIPiggyPush : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnCloseWindow() override;
    bool HasEnded() override;

private:
    void ShowTexts();
    void OnSure();
};

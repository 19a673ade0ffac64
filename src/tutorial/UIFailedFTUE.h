// Offered after a level that was failed: help with it, or another try. Whoever opens it says what follows.
#pragma once

#include "ui/UIWindow.h"

class UIFailedFTUE : public UIWindow {
public:
    engine::Call NeedHelpFunc, RestartFunc;

    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("NeedHelpBtn", [this] { NeedHelpFunc(); });
        AddButtonClick("TryAgainBtn", [this] { RestartFunc(); });
    }
};

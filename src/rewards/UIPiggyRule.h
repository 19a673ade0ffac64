// The rules of the piggy bank.
#pragma once

#include "ui/UIWindow.h"

class UIPiggyRule : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("CloseBtn", [this] { Close(); });
    }
};

// Tells that something needs a log-in to the social platform.
#pragma once

#include "ui/UIWindow.h"

class UINeedLogin : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("CancelBtn", [this] { Close(); });
    }
};

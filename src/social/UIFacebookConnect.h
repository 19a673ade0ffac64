// Tells that the game talks to the social platform.
#pragma once

#include "ui/UIWindow.h"

class UIFacebookConnect : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("CloseBtn", [this] { Close(); });
    }

    bool IsFinished = false;
    // The window looks the same all the time.
    void RefreshState() {}
};

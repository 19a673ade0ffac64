// Tells that the player has all hearts.
#pragma once

#include "ui/UIWindow.h"

class UIHeartFull : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        for (const char* button : {"CloseBtn", "BackBtn"}) AddButtonClick(button, [this] { Close(); });
    }
};

// Asks the player to bring friends along.
#pragma once

#include "ui/UIWindow.h"

class UINewInviteFriends : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("CloseBtn", [this] { Close(); });
    }
};

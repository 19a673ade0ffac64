// Asks whether to leave the game.
#pragma once

#include "ui/UIWindow.h"

class UIQuitConfirm : public UIWindow {
public:
    void OnCreate() override;
};

// Tells the player that a full piggy bank was lost, since nobody has opened it in time.
#pragma once

#include "rewards/PiggyManager.h"
#include "ui/UIWindow.h"

class UIPiggyClear : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("SureBtn", [this] { Close(); });
    }
    void OnCloseWindow() override {
        UIWindow::OnCloseWindow();
        PiggyManager::Instance->ClearPiggy();
    }
};

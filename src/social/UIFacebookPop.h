// Offers coins for a first log-in to the social platform.
#pragma once

#include "core/GA.h"
#include "core/GlobalVars.h"
#include "social/SocialLoginManager.h"
#include "ui/UIWindow.h"

class UIFacebookPop : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("SocialLoginBtn", [] {
            constexpr int Reward = 100;
            // Set before Login, so that it is in place however soon the log-in ends. Nothing is
            // paid out here: both calls given to Login are empty, and the amount waits in this
            // variable.
            GlobalVars::GiveFacebookGold = Reward;
            GA::LogEvent("Social:Facebook Rewards Login");
            SocialLoginManager::Instance->Login({}, {});
        });
        AddButtonClick("CloseBtn", [this] { Close(); });
    }
    void OnShow() override {
        UIWindow::OnShow();
        GA::LogEvent("Social:Pop Facebook Rewards");
    }
};

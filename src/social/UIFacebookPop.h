// Offers coins for a first log-in to the social platform.
#pragma once

#include "core/Analytics.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "social/SocialLoginManager.h"
#include "ui/UIWindow.h"

class UIFacebookPop : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("SocialLoginBtn", [] {
            constexpr int Reward = 100;
            GlobalVars::GiveFacebookGold = Reward;
            GA::LogBoth("Social:Facebook Rewards Login");
            SocialLoginManager::Instance->Login({}, {});
        });
        AddButtonClick("CloseBtn", [this] { Close(); });
    }
    void OnShow() override {
        UIWindow::OnShow();
        if (!GameEnviroment::Instance().EnableGA) return;
        GA::LogEvent("Social:Pop Facebook Rewards");
        Analytics::Engine->CustomEvent("SocialLogin:Pop Facebook Rewards");
    }
};

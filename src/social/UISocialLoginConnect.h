// Shows how a social log-in goes, from the platform's question to the player's progress, and pays the coins that were
// promised for a first one. It can't be closed before the log-in has ended, unless the platform stays silent.
#pragma once

#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class UISocialLoginConnect : public UIWindow {
public:
    // The state of the log-in has changed.
    static void RefreshLoginingState();
    // Coins that nobody has seen yet wait on the map, in this window.
    static void PromiseReward();

    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;
    void OnRecordChanged() override { RefreshState(); }
    bool OnBackKey() override { return true; }

    void RefreshState();

private:
    void ShowWaiting(const char* text);
    void ShowEnd(const char* sign, const std::string& text);
    void ShowSuccess();
    void ShowHead();
    void OnOk();
    void OnCancel();

    engine::Object m_loadingImg, m_Fbstate, m_okbtn, m_cancelBtn, m_socialHead, m_gold;
    engine::Ref<engine::TweenScale> m_tweenLoadingIcon;
    std::string m_head;      // that it shows
    double m_askedTime = 0;  // when the platform was asked
};

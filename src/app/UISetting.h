// The settings: switches for music, sounds and effects, the account and the version, help, the help desk, and reward
// codes. Every showing takes the switches from the game's present state.
#pragma once

#include "engine/scene/Sprite.h"
#include "engine/scene/TextInput.h"
#include "ui/UIWindow.h"

class UISetting : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;

private:
    // A switch shows its state by its picture.
    static void ShowSwitch(const engine::Ref<engine::Sprite>& button, bool isOn);
    // Binds a switch; the function turns it over and answers whether it is on now.
    engine::Ref<engine::Sprite> BindSwitch(const char* name, bool (*turn)());
    void BindTestButtons();
    void ShowAccount() const;
    void Arrange() const;
    void OpenDev() const;
    void SendRewardCode() const;

    engine::Ref<engine::Sprite> m_openPush, m_openEffect, m_music, m_sound, m_gdprBtn;
    engine::Ref<engine::TextInput> m_rewordCodeTxt;
};

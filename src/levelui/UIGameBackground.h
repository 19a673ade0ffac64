// What lies behind the board for as long as a level is on the screen.
#pragma once

#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class UIGameBackground : public UIWindow {
public:
    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

    // Shows the background of the mode that is played.
    void ShowGameBackground();
    // Darkens it while a booster is aimed, or lights it up again.
    void ShowDark(bool dark = true);

private:
    engine::Object m_gameAreaParticle;  // dust that drifts over the game area
};

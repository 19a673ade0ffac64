// The title screen: the game's name, and Play. It stands over the map's state until the player enters the game.
#pragma once

#include <memory>

#include "app/DeveloperBoard.h"
#include "ui/UIWindow.h"

class UILogin : public UIWindow {
public:
    // Leads on from the title: to the map, or into the first level for a new player. The action runs behind the loading
    // cover, when the screen is no longer needed.
    static void EnterGame(engine::Call onEnter);
    // Asks whether the player accepts the terms, and begins the first level then. The title's picture stands behind the
    // question.
    static void ShowGdprWindow();

    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    void OnCreate() override;
    void OnShow() override;
    void OnShowEffectPlayOver() override;

    void OnPlayBtnClick();
    void OnSocialBtnClick() const;

private:
    static void EnterForTheFirstTime(engine::Call onEnter);

    void ShowLogo() const;
    void RefreshLoginUI() const;
    // The player has logged in to the social platform, and plays.
    void Instance_OnLoginSuccess();
    // The third tap on a hidden button opens what testers need.
    void CountTap();
    void Leave();

    std::unique_ptr<DeveloperBoard> m_developerBoard;
    int m_clickDebugCount = 0;
    int m_successHandler = 0;  // while the screen is shown
};

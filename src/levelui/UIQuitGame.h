// Asks whether to give a running level up. Giving up costs the heart that the level took, if any.
#pragma once

#include "ui/UIWindow.h"

class UIQuitGame : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    bool OnBackKey() override;

    // Gives the running level up.
    static void Quit();
};

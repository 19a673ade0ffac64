// Asks whether the player wants to log out. His progress is uploaded first; then the game ends, and the next start
// belongs to a new player.
#pragma once

#include <functional>

#include "ui/UIWindow.h"

class UISocialLogout : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void OnLogOut();
    // Then the next step, unless he stays.
    void Upload(const std::function<void()>& next);
    void Show(bool isWaiting, const char* text) const;

    bool m_isLeaving = false;  // as long as he hasn't closed the window again
};

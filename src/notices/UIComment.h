// Asks how the player likes the game, with five stars. Whoever answers is asked to tell others, in the store: at once,
// or the next time that the map is idle.
#pragma once

#include <vector>

#include "engine/scene/Button.h"
#include "ui/UIWindow.h"

class UIComment : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnOpen() override;

private:
    void OnStarClick(int index);
    void OnOk();

    std::vector<engine::Ref<engine::Button>> m_stars;
    int m_StarIndex = -1;  // of the last one that shines
};

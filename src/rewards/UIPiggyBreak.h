// Opens the piggy bank: for free, where a video can be played after it, or for money.
#pragma once

#include <array>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/VideoButton.h"

class UIPiggyBreak : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    // What is in the bank still flies.
    bool OnBackKey() override { return !m_closeButton->Owner().IsActive(); }

private:
    struct Slot {
        engine::Ref<engine::Sprite> item;
        engine::Ref<engine::Label> count;
    };

    void ShowRewards();
    void ShowPrice();
    void OnOpenClicked();
    void Break();

    std::array<Slot, 3> spritesReward;
    engine::Object m_pig, m_broken;
    engine::Ref<engine::Button> m_openButton, m_closeButton;
    std::optional<VideoButton> m_video;
    bool isOpenClick = false;  // since the window was shown
};

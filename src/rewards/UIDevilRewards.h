// The reward for the first win of a hard stage. The player has it before the window shows; a tap lets it fly, and a
// video may bring the same once more.
#pragma once

#include <array>
#include <memory>

#include "engine/scene/Button.h"
#include "leveldata/GameRewards.h"
#include "ui/VideoButton.h"

class UIDevilRewards : public UIWindow {
public:
    // What the next showing tells of; the player has it already. The action runs once it is over.
    void SetRewards(const GameRewards& rewards, engine::Call over);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnCloseWindow() override;
    // The player can leave once the reward has flown.
    bool OnBackKey() override;

private:
    void FlyRewards();
    void RefreshVideoBtn();
    void OnWatched();
    void LeadOn();

    GameRewards m_rewards;
    engine::Call m_over;
    std::array<engine::Object, 2> m_slots;
    engine::Ref<engine::Button> m_nextLevelBtn, m_closeBtn;
    std::optional<VideoButton> m_video;
    std::shared_ptr<void> m_heldBack;  // until it flies
    bool m_hasArrived = false;
    bool m_isDoubled = false;  // a video was watched
};

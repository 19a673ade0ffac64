// Shows up to three rewards and lets them fly to the heads-up display. On the map it brings what a newly opened stage
// promised, gives the player the first of them when it closes, and leads on to the stage. On the screen of the riddles
// it shows what is in a box; the riddles give that themselves.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "leveldata/GameRewards.h"
#include "ui/UIWindow.h"

class UIUnlockItem : public UIWindow {
public:
    // Before it opens. The action runs when the player has been given the reward.
    void SetRewards(const GameRewards& rewards, engine::Call given = {});

    void OnCreate() override;
    void OnShow() override;
    void OnCloseWindow() override;

private:
    void RefreshItem(size_t slot);
    void OnOk();

    std::vector<GameRewards::RewardValue> m_rewards;
    engine::Call m_given;
    std::array<engine::Object, 3> m_items;
    engine::Ref<engine::Label> m_titleLabel, m_msgLabel;
    engine::Ref<engine::Button> m_okBtn;
};

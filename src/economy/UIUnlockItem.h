// Shows up to three rewards and lets them fly to the heads-up display. On the map it brings what a newly opened stage
// promised, gives the player the first of them when it closes, and leads on to the stage. With a box it shows what is
// in there, and whoever opened it gives that at the tap on "OK".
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
    // The same for a box. `take` gives the rewards, and answers whether they could be had; `closed` runs in any case.
    void SetBox(const GameRewards& rewards, engine::Callback<bool()> take, engine::Call closed);

    void OnCreate() override;
    void OnShow() override;
    void OnCloseWindow() override;
    // A box was shown meanwhile, and what waited is asked for again.
    bool IsOver() override { return m_rewards.empty(); }

private:
    void RefreshItem(size_t slot);
    void OnOk();
    void TakeBox();
    bool IsBox() const { return static_cast<bool>(m_take); }

    std::vector<GameRewards::RewardValue> m_rewards;
    engine::Call m_given;
    engine::Callback<bool()> m_take;
    std::array<engine::Object, 3> m_items;
    engine::Ref<engine::Label> m_titleLabel, m_msgLabel;
    engine::Ref<engine::Button> m_okBtn;
};

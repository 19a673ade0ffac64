// The pop-up that shows what the player has just been given, and lets it fly to its place:
//
//     UINewItem::Append(RewardGranter::Grant(rewards, "DailyReward"));
//     UINewItem::ShowItems();
//
// The counters of the heads-up display show the coins and pet points only when they have flown there.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Button.h"
#include "leveldata/GameRewards.h"
#include "ui/HudManager.h"
#include "ui/UIWindow.h"

class UINewItem : public UIWindow {
public:
    // Collect what the player has been given already. Each kind has one slot.
    static void Append(const GameRewards& rewards);
    static void AppendGold(int amount);
    static void AppendPetPoint(int amount);
    static void AppendItem(PurchasedItem item, int count, engine::TimeSpan timeLimit);

    // Shows what was collected, over the present pop-up or in its place. The action runs once, when the pop-up hides;
    // where nothing was given, none opens, and the action runs at once.
    static void ShowItems(engine::Call callback = {}, bool popSub = false);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    using Reward = GameRewards::RewardValue;

    void AppendOne(const Reward& reward);
    void Arrange();
    static void Fill(engine::Object slot, const Reward& reward);
    void OnBack();

    std::vector<engine::Object> m_items;  // the slots
    engine::Ref<engine::Button> m_okBtn;
    std::vector<Reward> m_rewards;                  // in the order of their slots
    bool m_hasNew = false;                          // since it was shown last
    bool m_isTaken = false;                         // by the player: the next reward begins a new list
    std::vector<std::shared_ptr<void>> m_heldBack;  // until they fly
    engine::Call m_callback;
};

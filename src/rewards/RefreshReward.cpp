#include "rewards/RefreshReward.h"

#include "engine/scene/Label.h"
#include "ui/LayoutParts.h"

namespace {

// Free hearts have a picture for each of their times.
std::string IconOf(const GameRewards::RewardValue& reward) {
    if (reward.Type == GameRewardType::Gold) return "UIBoard:Item_Coins";
    if (reward.Type == GameRewardType::PetPoint) return "UIBoard:IconCP";
    if (reward.Type != GameRewardType::Item) return "";
    const std::string icon = "UISingle:" + std::string(NameOf(reward.ItemId));
    return reward.ItemId == PurchasedItem::Item_InfiniteHeart ? icon + "_" + std::to_string(reward.TimeLimit) : icon;
}

}  // namespace

void RefreshReward(engine::Object cell, const GameRewards::RewardValue& reward) {
    cell.Get<UniIcon>("RewardIcon")->SetIcon(IconOf(reward), false);
    cell.Find("TimeLimit").SetActive(reward.Type == GameRewardType::Item && reward.TimeLimit > 0);
    cell.Get<engine::Label>("CountLabel")->SetText("x" + std::to_string(reward.Value));
}

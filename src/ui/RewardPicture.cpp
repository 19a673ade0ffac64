#include "ui/RewardPicture.h"

bool RewardPicture::IsTime(const GameRewards::RewardValue& reward) {
    return reward.Type == GameRewardType::Item && reward.TimeLimit > 0 &&
           (reward.ItemId == PurchasedItem::ItemPreGame_AddEatColor ||
            reward.ItemId == PurchasedItem::Item_InfiniteHeart);
}

std::string RewardPicture::Of(const GameRewards::RewardValue& reward) {
    if (reward.Type == GameRewardType::Gold) return "BoxGold";
    if (reward.Type == GameRewardType::PetPoint) return "BoxPetPoint";
    if (reward.Type != GameRewardType::Item) return "";
    const std::string name(NameOf(reward.ItemId));
    if (!IsTime(reward)) return name;
    return name + (reward.ItemId == PurchasedItem::Item_InfiniteHeart ? "_3" : "_1");
}

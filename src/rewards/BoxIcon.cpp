#include "rewards/BoxIcon.h"

std::string BoxIconOf(const GameRewards::RewardValue& reward) {
    if (reward.Type == GameRewardType::Gold) return "BoxGold";
    if (reward.Type == GameRewardType::PetPoint) return "BoxPetPoint";
    if (reward.Type != GameRewardType::Item) return "";
    if (reward.ItemId == PurchasedItem::Item_InfiniteHeart) return "Item_InfiniteHeart_3";
    return std::string(NameOf(reward.ItemId));
}

/*
 * Turns a reward into the name of its picture and, where it lasts for a time, into a short text.
 */
#include "ui/RewardPicture.h"

bool RewardPicture::IsTime(const GameRewards::RewardValue& reward) {
    return reward.Type == GameRewardType::Item && reward.TimeLimit > engine::TimeSpan() &&
           (reward.ItemId == PurchasedItem::ItemPreGame_AddEatColor ||
            reward.ItemId == PurchasedItem::Item_InfiniteHeart);
}

std::string RewardPicture::Of(const GameRewards::RewardValue& reward) {
    if (reward.Type == GameRewardType::Gold) return "BoxGold";
    if (reward.Type == GameRewardType::PetPoint) return "BoxPetPoint";
    if (reward.Type != GameRewardType::Item) return "";
    const std::string name(NameOf(reward.ItemId));
    if (!IsTime(reward)) return name;
    // Only rewards that pass IsTime get a suffix; the same item without a time limit keeps its
    // plain name.
    return name + (reward.ItemId == PurchasedItem::Item_InfiniteHeart ? "_3" : "_1");
}

std::string RewardPicture::TimeOf(const GameRewards::RewardValue& reward) {
    constexpr int MinutesOfHour = 60;
    const int minutes = static_cast<int>(reward.TimeLimit.TotalMinutes());
    // Whole hours are written as hours: 120 minutes give "2h", but 90 give "90m".
    if (minutes % MinutesOfHour != 0) return std::to_string(minutes) + "m";
    return std::to_string(minutes / MinutesOfHour) + "h";
}

#include "economy/RewardGranter.h"

#include <algorithm>

#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"

void RewardGranter::Grant(const GameRewards& rewards) {
    for (const GameRewards::RewardValue& reward : rewards.Items) Grant(reward);
}

void RewardGranter::Grant(const GameRewards::RewardValue& reward) {
    switch (reward.Type) {
        case GameRewardType::None:
            return;
        case GameRewardType::Gold:
            return PaymentManager::GetInstance().AddCoins(reward.Value);
        case GameRewardType::PetPoint:
            return AddPetPoint(reward.Value);
        case GameRewardType::Item:
            return GameUserItemManager::Instance->AddItem(reward.ItemId, reward.Value, reward.TimeLimit);
        case GameRewardType::Star:
            return AddStars(reward.Value);
        case GameRewardType::Gift:
            break;
    }
    const auto& bags = CapsConfig::GiftBags;
    const auto bag = std::find_if(bags.begin(), bags.end(), [&](const GiftBag& b) { return b.Id == reward.Value; });
    if (bag == bags.end()) return engine::Log::Error("no gift bag " + std::to_string(reward.Value));
    // A bag inside a bag would go on for ever if it named its own.
    for (const GameRewards::RewardValue& inside : bag->Rewards.Items)
        if (inside.Type != GameRewardType::Gift) Grant(inside);
}

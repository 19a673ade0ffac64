#include "economy/RewardGranter.h"

#include <algorithm>

#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "economy/RewardFeatures.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"

namespace {

// The bags that stand for the three piggy banks that cost money.
constexpr int FirstPiggyBag = 16;
constexpr int LastPiggyBag = 18;

}  // namespace

void RewardGranter::Grant(const GameRewards& rewards) {
    std::vector<int> opened;
    Grant(rewards, opened);
}

void RewardGranter::Grant(const GameRewards& rewards, std::vector<int>& opened) {
    for (const GameRewards::RewardValue& reward : rewards.Items) {
        switch (reward.Type) {
            case GameRewardType::None:
                break;
            case GameRewardType::Gold:
                PaymentManager::GetInstance().AddCoins(reward.Value);
                break;
            case GameRewardType::PetPoint:
                RewardFeatures::Current().AddPetPoint(reward.Value);
                break;
            case GameRewardType::Item:
                GameUserItemManager::Instance->AddItem(reward.ItemId, reward.Value, reward.TimeLimit);
                break;
            case GameRewardType::Gift:
                OpenBag(reward.Value, opened);
                break;
            case GameRewardType::Star:
                RewardFeatures::Current().AddStars(reward.Value);
                break;
        }
    }
}

void RewardGranter::OpenBag(int id, std::vector<int>& opened) {
    const auto bag = std::ranges::find(CapsConfig::GiftBags, id, &GiftBag::Id);
    if (bag == CapsConfig::GiftBags.end()) return engine::Log::Error("no gift bag " + std::to_string(id));
    if (std::ranges::find(opened, id) != opened.end())
        return engine::Log::Error("gift bag " + std::to_string(id) + " holds itself");
    opened.push_back(id);
    Grant(RewardsOf(*bag), opened);
    opened.pop_back();
}

GameRewards RewardGranter::RewardsOf(const GiftBag& bag) {
    const bool isPiggyBank = bag.Id >= FirstPiggyBag && bag.Id <= LastPiggyBag;
    return isPiggyBank ? RewardFeatures::Current().PiggyRewards() : bag.Rewards;
}

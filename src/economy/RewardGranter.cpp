/*
 * Turns a list of rewards into a flat one without bags, then hands each entry to the manager that
 * owns its kind: coins, items, pet points or stars. Unpack and UnpackBag call each other to open
 * bags within bags, sharing the output list and the path of bags now open. A bag's contents come
 * from its table row or, for a piggy bank, from RewardFeatures.
 */
#include "economy/RewardGranter.h"

#include <algorithm>

#include "economy/EconomyEvents.h"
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

GameRewards RewardGranter::Grant(const GameRewards& rewards, const std::string& source) {
    // Everything is unpacked before the first reward is given, so the answer is the very list that
    // was granted. Listeners hear of it once, after the last entry.
    GameRewards all = Unpacked(rewards);
    for (const GameRewards::RewardValue& reward : all.Items) GrantOne(reward, source);
    EconomyEvents::RewardsCame();
    return all;
}

void RewardGranter::GrantOne(const GameRewards::RewardValue& reward, const std::string& source) {
    switch (reward.Type) {
        case GameRewardType::None:
        // Unpacked has replaced the gifts by their contents, so none arrives here from Grant.
        case GameRewardType::Gift:
            break;
        case GameRewardType::Gold:
            return PaymentManager::GetInstance().AddCoins(reward.Value, source);
        case GameRewardType::PetPoint:
            return RewardFeatures::Current().AddPetPoint(reward.Value, source);
        case GameRewardType::Item:
            return GameUserItemManager::Instance->AddItem(reward.ItemId, reward.Value, source, reward.TimeLimit);
        case GameRewardType::Star:
            return RewardFeatures::Current().AddStars(reward.Value);
    }
}

GameRewards RewardGranter::Unpacked(const GameRewards& rewards) {
    GameRewards all;
    std::vector<int> opened;
    Unpack(rewards, opened, all);
    return all;
}

void RewardGranter::Unpack(const GameRewards& rewards, std::vector<int>& opened, GameRewards& all) {
    for (const GameRewards::RewardValue& reward : rewards.Items) {
        if (reward.Type == GameRewardType::Gift)
            UnpackBag(reward.Value, opened, all);
        else
            all.Items.push_back(reward);
    }
}

void RewardGranter::UnpackBag(int id, std::vector<int>& opened, GameRewards& all) {
    const auto bag = std::ranges::find(CapsConfig::GiftBags, id, &GiftBag::Id);
    // An unknown bag is logged and gives nothing; the rewards after it are still unpacked.
    if (bag == CapsConfig::GiftBags.end()) return engine::Log::Error("no gift bag " + std::to_string(id));
    if (std::ranges::find(opened, id) != opened.end())
        return engine::Log::Error("gift bag " + std::to_string(id) + " holds itself");
    // The id stays in the list only while its contents are unpacked, so it is a path and not a
    // record of all bags seen. Two bags 7 side by side are both opened, but a bag 7 inside bag 7
    // is refused, which keeps the recursion finite.
    opened.push_back(id);
    Unpack(RewardsOf(*bag), opened, all);
    opened.pop_back();
}

bool RewardGranter::IsPiggyBank(const GiftBag& bag) {
    return bag.Id >= FirstPiggyBag && bag.Id <= LastPiggyBag;
}
GameRewards RewardGranter::RewardsOf(const GiftBag& bag) {
    return IsPiggyBank(bag) ? RewardFeatures::Current().PiggyRewards(bag.Id) : bag.Rewards;
}

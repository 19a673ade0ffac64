/*
 * Fills the reward box of a run's level by chance. Draw first asks BoxOf which box belongs to the
 * level, and a level without one gets an empty result. Then it takes one booster from each table
 * through OneOf, and the second box gets two extras. Nothing is kept between calls, so a second
 * Draw for the same level may give something else.
 */
#include "modes/ChallengeBoxes.h"

#include <algorithm>

#include "engine/base/Random.h"

namespace {

using Reward = GameRewards::RewardValue;

// Repetition sets the odds: of the eight places, PlusStep holds five and AddBomb three.
constexpr PurchasedItem BeforeLevel[] = {PurchasedItem::ItemPreGame_PlusStep, PurchasedItem::ItemPreGame_PlusStep,
                                         PurchasedItem::ItemPreGame_PlusStep, PurchasedItem::ItemPreGame_PlusStep,
                                         PurchasedItem::ItemPreGame_PlusStep, PurchasedItem::ItemPreGame_AddBomb,
                                         PurchasedItem::ItemPreGame_AddBomb,  PurchasedItem::ItemPreGame_AddBomb};
constexpr PurchasedItem InLevel[] = {PurchasedItem::ItemInGame_Hammer,   PurchasedItem::ItemInGame_Hammer,
                                     PurchasedItem::ItemInGame_Hammer,   PurchasedItem::ItemInGame_Hammer,
                                     PurchasedItem::ItemInGame_Hammer,   PurchasedItem::ItemInGame_Rainbow,
                                     PurchasedItem::ItemInGame_Rainbow,  PurchasedItem::ItemInGame_Rainbow,
                                     PurchasedItem::ItemInGame_Exchange, PurchasedItem::ItemInGame_Resort};

template <size_t Count>
Reward OneOf(const PurchasedItem (&items)[Count]) {
    constexpr double Hours = 12;
    const int place = engine::Random::Range(0, static_cast<int>(Count));
    return {GameRewardType::Item, 1, items[place], engine::TimeSpan::FromHours(Hours)};
}

}  // namespace

int ChallengeBoxes::BoxOf(int level) {
    const auto box = std::ranges::find(Levels, level);
    return box == std::end(Levels) ? -1 : static_cast<int>(box - std::begin(Levels));
}

GameRewards ChallengeBoxes::Draw(int level) {
    constexpr double HeartHours = 2;
    const int box = BoxOf(level);
    if (box < 0) return {};
    GameRewards rewards;
    if (box == 1)
        rewards.Items.push_back(
            {GameRewardType::Item, 1, PurchasedItem::Item_InfiniteHeart, engine::TimeSpan::FromHours(HeartHours)});
    rewards.Items.push_back(OneOf(BeforeLevel));
    rewards.Items.push_back(OneOf(InLevel));
    // The booster just drawn goes in once more, so the second box holds four rewards: two hours of
    // hearts, one booster for before a level, and twice the same one for use within it.
    if (box == 1) rewards.Items.push_back(Reward(rewards.Items.back()));
    return rewards;
}

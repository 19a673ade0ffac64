/*
 * Grants rewards, times how they arrive at the counters and joins the ends of their flights. The
 * flights themselves show nothing here; they only let their end action run. PlayFlyRewards grants
 * first and then goes the way of FlyOwned, which keeps the amounts off the counters for a while
 * through the shared tally s_heldBack.
 */
#include "ui/HudManager.h"

#include <algorithm>

#include "core/GameAudio.h"
#include "core/Timer.h"
#include "ui/FlightEnd.h"
#include "ui/RewardReceiver.h"

void HudManager::PraiseUser(engine::Object, int, Action landed) {
    // No part is taken, so the action goes to the timer as soon as `end` leaves this scope.
    const FlightEnd end(std::move(landed));
}

std::shared_ptr<void> HudManager::HoldBack(const GameRewards& rewards) const {
    Amounts amounts{};
    for (const GameRewards::RewardValue& reward : rewards.Items) {
        if (reward.Type == GameRewardType::Gold) amounts[static_cast<int>(HudFlyEffect::Gold)] += reward.Value;
        if (reward.Type == GameRewardType::PetPoint) amounts[static_cast<int>(HudFlyEffect::PetPoint)] += reward.Value;
    }
    const auto add = [all = s_heldBack, amounts](int sign) {
        for (size_t i = 0; i < amounts.size(); ++i) (*all)[i] += sign * amounts[i];
    };
    add(1);
    // A shared_ptr to null still runs its deleter when its last copy goes, so the amounts are
    // taken off just once.
    return {nullptr, [add](std::nullptr_t) { add(-1); }};
}

void HudManager::FlyOwned(const GameRewards& rewards, const std::vector<engine::Object>& from, Action endCb,
                          FlightTimes times) {
    std::vector<PurchasedItem> items;
    std::vector<engine::Object> starts;
    std::vector<int> counts;
    bool hasGold = false;
    float landed = 0;
    // A reward without a start doesn't fly, though HoldBack below counts it.
    for (size_t i = 0; i < std::min(rewards.Items.size(), from.size()); ++i) {
        const GameRewards::RewardValue& reward = rewards.Items[i];
        hasGold |= reward.Type == GameRewardType::Gold;
        if (reward.Type == GameRewardType::Gold)
            landed = std::max(landed, PlayFlyEffect(HudFlyEffect::Gold, from[i], reward.Value));
        if (reward.Type == GameRewardType::PetPoint)
            landed = std::max(landed, PlayFlyEffect(HudFlyEffect::PetPoint, from[i], reward.Value));
        if (reward.Type != GameRewardType::Item) continue;
        items.push_back(reward.ItemId);
        starts.push_back(from[i]);
        counts.push_back(reward.Value);
    }
    // The capture keeps the amounts held back until the timer lets go of this callback, with or
    // without gold.
    Timer::AddDelayFunc(times.Counted, engine::Free([hasGold, heldBack = HoldBack(rewards)] {
                            if (hasGold) GameAudio::PlaySound("Purchase");
                        }));
    const FlightEnd end(std::move(endCb));
    // Without items, landed 0.4 and Over 1 wait 1 second, landed 1.6 waits 1.6. With items the
    // second part covers their flight, and the action waits for the later of the two.
    Timer::AddDelayFunc(items.empty() ? std::max<double>(times.Over, landed) : landed, end.Part());
    if (!items.empty()) PlayFlyItems(items, starts, counts, end.Part());
}

void HudManager::PlayFlyRewards(const GameRewards& rewards, const std::string& source,
                                const std::vector<engine::Object>& from, Action endCb, float goldDelayTime) {
    RewardReceiver::Current().Grant(rewards, source);
    FlyOwned(rewards, from, std::move(endCb), {.Counted = goldDelayTime});
}

void HudManager::PlayFlyItem(PurchasedItem, engine::Object, int, Action endCb) {
    const FlightEnd end(std::move(endCb));
}
void HudManager::FlyItem(PurchasedItem, engine::Object, int, Action endCb) {
    const FlightEnd end(std::move(endCb));
}
void HudManager::PlayFlyItems(const std::vector<PurchasedItem>&, const std::vector<engine::Object>&,
                              const std::vector<int>&, Action endCb) {
    const FlightEnd end(std::move(endCb));
}

#include "ui/HudManager.h"

#include <algorithm>

#include "ui/FlightEnd.h"
#include "ui/RewardReceiver.h"

void HudManager::PlayFlyRewards(const GameRewards& rewards, const std::string& source,
                                const std::vector<engine::Object>&, Action endCb, float) {
    const FlightEnd end(std::move(endCb));
    RewardReceiver::Current().Grant(rewards, source);
}
void HudManager::PraiseUser(engine::Object, int, Action landed) {
    const FlightEnd end(std::move(landed));
}
bool HudManager::FlyOwned(const GameRewards& rewards, const std::vector<engine::Object>& from, Action endCb) {
    std::vector<PurchasedItem> items;
    std::vector<engine::Object> starts;
    std::vector<int> counts;
    for (size_t i = 0; i < std::min(rewards.Items.size(), from.size()); ++i) {
        const GameRewards::RewardValue& reward = rewards.Items[i];
        if (reward.Type == GameRewardType::Gold) PlayFlyEffect(HudFlyEffect::Gold, from[i], reward.Value);
        if (reward.Type == GameRewardType::PetPoint) PlayFlyEffect(HudFlyEffect::PetPoint, from[i], reward.Value);
        if (reward.Type != GameRewardType::Item) continue;
        items.push_back(reward.ItemId);
        starts.push_back(from[i]);
        counts.push_back(reward.Value);
    }
    if (!items.empty()) PlayFlyItems(items, starts, counts, std::move(endCb));
    return !items.empty();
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

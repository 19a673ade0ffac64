#include "ui/HudManager.h"

#include "ui/FlightEnd.h"
#include "ui/RewardReceiver.h"

void HudManager::PlayFlyRewards(const GameRewards& rewards, const std::vector<engine::Object>&, Action endCb, float) {
    const FlightEnd end(std::move(endCb));
    RewardReceiver::Current().Grant(rewards);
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

#include "events/UIChasingReward.h"

#include "core/GA.h"
#include "economy/PaymentManager.h"
#include "events/ChasingManager.h"
#include "ui/HudManager.h"

GameRewards UIChasingReward::Due() const {
    return ChasingManager::Instance->GetRewardItems();
}

void UIChasingReward::Give(const GameRewards& rewards) {
    ChasingManager::Instance->SendRewards(rewards);
}

void UIChasingReward::GiveBonus() {
    constexpr int adsCoins = 10;
    constexpr double Pause = 0.5;
    PaymentManager::GetInstance().AddCoins(adsCoins, "WatchVideo", true);
    HudManager::Current().PlayFlyEffect(HudFlyEffect::Gold, mUIObject.Find("SpriteCoinFrom"), adsCoins);
    GA::LogEvent("reindeer:ads_reindeer");
    if (HasArrived()) CloseLater(Pause);
}

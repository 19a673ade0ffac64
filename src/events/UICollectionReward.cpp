/*
 * Pays a collection tier on the claim and, once a video was watched, the same items again without
 * those of time.
 */
#include "events/UICollectionReward.h"

#include "core/GA.h"
#include "economy/RewardGranter.h"
#include "events/CollectionManager.h"
#include "ui/RewardPicture.h"

GameRewards UICollectionReward::Due() const {
    return CollectionManager::Instance->GetRewardItems();
}

void UICollectionReward::Give(const GameRewards& rewards) {
    m_bonus = rewards;
    CollectionManager::Instance->TakeReward();
}

// Free time is given but once.
void UICollectionReward::OfferBonus() {
    // GiveBonus grants this same m_bonus, so what is shown here is what the video pays.
    std::erase_if(m_bonus.Items, RewardPicture::IsTime);
    EventRewards::Show(mUIObject, m_bonus);
}

void UICollectionReward::GiveBonus() {
    constexpr double Pause = 0.2;
    RewardGranter::Grant(m_bonus, "Collection");
    EventRewards::Fly(mUIObject, m_bonus, Tied([this] { CloseLater(Pause); }));
    GA::LogEvent("devirtime:Ads_devirtime");
}

#include "rewards/UIDevilRewards.h"

#include "core/GA.h"
#include "economy/RewardGranter.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "rewards/RefreshReward.h"
#include "ui/HudManager.h"

namespace {

using engine::Localization::Get;

}  // namespace

void UIDevilRewards::SetRewards(const GameRewards& rewards, engine::Call over) {
    m_rewards = rewards;
    m_over = std::move(over);
    m_heldBack = HudManager::Current().HoldBack(m_rewards);
}

void UIDevilRewards::OnCreate() {
    UIWindow::OnCreate();
    m_slots = {mUIObject.Find("Reward0"), mUIObject.Find("Reward1")};
    m_nextLevelBtn = AddButtonClick("NextLevelBtn", [this] { FlyRewards(); });
    m_video.emplace(*this, "DoubleBtn",
                    VideoButton::Offer{.Placement = PlacementID::hardLevelReward,
                                       .Reward = [this] { OnWatched(); },
                                       .IsOffered = [this] { return m_hasArrived && !m_isDoubled; },
                                       .Question =
                                           [] {
                                               return VideoTip::Offer{Get("TitleFreeReward"), Get("WatchGetReward")};
                                           },
                                       .Declined = [this] { LeadOn(); },
                                       .Begins = [] { GA::LogEvent("Ads:DevilLevelReward"); }});
    m_closeBtn = AddButtonClick("CloseBtn", [this] { OnBackKey(); });
}

void UIDevilRewards::OnShow() {
    constexpr float PlaceOfOne = 123;
    UIWindow::OnShow();
    if (ComesBack()) return;
    for (size_t i = 0; i < m_slots.size(); ++i) {
        m_slots[i].SetActive(i < m_rewards.Items.size());
        if (i >= m_rewards.Items.size()) continue;
        const GameRewards::RewardValue& reward = m_rewards.Items[i];
        RefreshReward(m_slots[i], reward);
        const auto name = m_slots[i].Get<engine::Label>("ItemName");
        if (reward.Type == GameRewardType::Item)
            name->SetText(Get("ItemName" + std::to_string(static_cast<int>(reward.ItemId))));
        else
            name->SetText(reward.Type == GameRewardType::Gold ? Get("TxtGold") : "");
    }
    mUIObject.Find("RewardTrans").SetLocalX(m_rewards.Items.size() == 1 ? PlaceOfOne : 0);
    m_hasArrived = m_isDoubled = false;
    m_nextLevelBtn->SetEnabled(true);
    m_nextLevelBtn->Owner().SetActive(true);
    m_video->Refresh();
    m_closeBtn->Owner().SetActive(false);
}

void UIDevilRewards::FlyRewards() {
    m_nextLevelBtn->SetEnabled(false);
    HudManager::Current().FlyOwned(m_rewards, {m_slots.begin(), m_slots.end()}, Tied([this] { RefreshVideoBtn(); }),
                                   {.Counted = 1, .Over = 1.5});
    m_heldBack.reset();
}

void UIDevilRewards::RefreshVideoBtn() {
    m_hasArrived = true;
    m_video->Refresh();
    if (!m_video->CanPlay()) return LeadOn();
    m_nextLevelBtn->Owner().SetActive(false);
    m_closeBtn->Owner().SetActive(true);
}

void UIDevilRewards::OnWatched() {
    m_isDoubled = true;
    m_hasArrived = false;
    m_closeBtn->Owner().SetActive(false);
    m_heldBack = HudManager::Current().HoldBack(m_rewards);
    RewardGranter::Grant(m_rewards, "HardLevel");
    m_video->Refresh();
    FlyRewards();
}

bool UIDevilRewards::OnBackKey() {
    if (m_hasArrived) LeadOn();
    return true;
}

void UIDevilRewards::OnHide() {
    UIWindow::OnHide();
    m_heldBack.reset();
}

void UIDevilRewards::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    LeadOn();
}

void UIDevilRewards::LeadOn() {
    std::exchange(m_over, {})();
}

#include "rewards/UIGiftTime.h"

#include <cmath>

#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "core/StringHelper.h"
#include "economy/HeartManager.h"
#include "economy/PaymentCatalogue.h"
#include "economy/UIStore.h"
#include "engine/scene/Button.h"
#include "engine/scene/Sprite.h"

void UIGiftTime::OnCreate() {
    UIWindow::OnCreate();
    engine::DateTime festival;
    const bool isFestival = GlobalVars::IsFestival(festival);
    mUIObject.Find("Body1").SetActive(!isFestival);
    mUIObject.Find("Body2").SetActive(isFestival);
    m_body = mUIObject.Find(isFestival ? "Body2" : "Body1");
    m_timeCountDown = m_body.Get<engine::Label>("TimeCountDown");
    m_body.Get<engine::Button>("PayBtn")->SetClick([this] {
        if (timeBag) UIStore::BuyGiftBag(timeBag->Id, "OldGiftPack", Tied([this] { Close(); }));
    });
    m_body.Get<engine::Button>("CancelBtn")->SetClick([this] { Close(); });
}

void UIGiftTime::OnShow() {
    UIWindow::OnShow();
    if (!timeBag) return Close();
    if (m_expires == engine::DateTime{}) m_expires = Stored<engine::DateTime>("TimeBagExpireDate");
    ShowPack();
}

void UIGiftTime::ShowPack() {
    const GiftBag& bag = *timeBag;
    const std::string coins = "Coins" + std::to_string(bag.PayIndex) + "_1";
    for (const char* picture : {"Img1", "Img2"}) m_body.Get<engine::Sprite>(picture)->SetSprite(coins);
    int total = 0;
    for (const GameRewards::RewardValue& reward : bag.Rewards.Items) total += reward.Value;
    const int first = bag.Rewards.Items.empty() ? 0 : bag.Rewards.Items.front().Value;
    const auto* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(bag.PayIndex);
    m_body.Get<engine::Label>("PackageGold")->SetText("x " + std::to_string(first));
    m_body.Get<engine::Label>("TotalGold")->SetText("x" + std::to_string(total));
    m_body.Get<engine::Label>("Sale")->SetText(std::to_string(std::lround(100 * bag.PayPrice / bag.Price)) + "%");
    m_body.Get<engine::Label>("PayTxt")->SetText(product == nullptr ? "" : product->PriceStr);
    m_body.Find("RemoveADS").SetActive(GlobalVars::Ads().HasBuyRemoveAds());
    m_body.Find("HeartMax").SetActive(HeartManager::IsFullHeart());
}

void UIGiftTime::OnUpdate() {
    UIWindow::OnUpdate();
    if (m_expires == engine::DateTime{}) return;
    const engine::TimeSpan left = m_expires - GlobalVars::TimeNow();
    m_timeCountDown->SetText(StringHelper::GetTimeCountDownString(std::max(left, engine::TimeSpan{})));
    if (left.TotalSeconds() >= 1) return;
    m_expires = {};
    Close();
}

#include "rewards/UIGift.h"

#include <algorithm>
#include <cmath>

#include "anim/AgileManager.h"
#include "anim/Shakers.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "economy/PaymentCatalogue.h"
#include "engine/render/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"
#include "rewards/BoxReward.h"
#include "rewards/UIGiftBag.h"
#include "ui/RewardPicture.h"

namespace {

using engine::Localization::Get;

constexpr const char* ShutBox = "TimeStage_Box3";
constexpr const char* OpenedBox = "TimeStage_Box3_1";
constexpr size_t MostRewards = 6, MostOfVideos = 4;

std::string Percent(float part) {
    return std::to_string(std::lround(part * 100)) + "%";
}

}  // namespace

void UIGift::OnCreate() {
    UIWindow::OnCreate();
    m_normal = mUIObject.Find("Normal");
    m_ads = mUIObject.Find("Ads");
    for (const engine::Object panel : {m_normal, m_ads})
        panel.Get<engine::Button>("CancelBtn")->SetClick([this] { OnBackKey(); });
    AddButtonClick("ConfirmBtn", [this] { OnConfirm(); });
    m_watchVideoBtn = AddButtonClick("WatchVideoBtn", [this] { OnConfirm(); });
    m_video.emplace(
        VideoButton::Offer{
            .Placement = PlacementID::discount,
            .IsOffered =
                [this] { return !m_isStarting && GiftBagManager::Instance->AdsCDTime() <= engine::TimeSpan{}; }},
        this);
    m_giftBoxTween = GetChildComponent<engine::TweenScale>("GiftPack");
    m_giftBox = GetChildComponent<engine::Sprite>("GiftPack");
    m_timeCountDown = GetChildComponent<engine::Label>("TimeCountDown");
    m_progressTxt = GetChildComponent<engine::Label>("ProgressTxt");
    m_progress = GetChildComponent<engine::ProgressBar>("Progress");
}

// The pack may be taken off the table while the window shows it.
void UIGift::OnOpen() {
    UIWindow::OnOpen();
    const CloudGiftBag* bag = GiftBagManager::Instance->GetCurrent(popPos);
    m_bag = bag == nullptr ? std::nullopt : std::optional(*bag);
}

void UIGift::OnShow() {
    UIWindow::OnShow();
    if (!m_bag || GiftBagManager::HasBought(*m_bag)) return Close();
    if (!ComesBack()) return RefreshUI(*m_bag);
    if (m_bag->IsForVideos()) RefreshVideos();
}

void UIGift::OnHide() {
    constexpr double Glimpse = 2;
    UIWindow::OnHide();
    popPos = GiftBagManager::PopPos::None;
    m_refreshProgress = false;
    if (m_bag && !m_bag->IsForVideos() && Timer::GetSysTimeSinceStartUp() - m_showTime < Glimpse)
        LocalUser::Current.ChangePayScore(PayScores::CloseGiftIn2Sec);
}

bool UIGift::OnBackKey() {
    if (m_closeBtn && m_closeBtn->IsEnabled()) Close();
    return true;
}

void UIGift::RefreshUI(const CloudGiftBag& giftbag) {
    const bool isForVideos = giftbag.IsForVideos();
    m_normal.SetActive(!isForVideos);
    m_ads.SetActive(isForVideos);
    const engine::Object panel = isForVideos ? m_ads : m_normal;
    m_closeBtn = panel.Get<engine::Button>("CancelBtn");
    panel.Get<engine::Label>("TitleTxt")->SetText(giftbag.GiftName);
    if (isForVideos) return RefreshVideos();

    m_showTime = Timer::GetSysTimeSinceStartUp();
    m_closeBtn->SetEnabled(giftbag.Rewards.Items.empty());
    for (const char* name : {"SaleTxt", "SaleImg"}) m_normal.Find(name).SetActive(false);
    for (size_t i = 1; i <= MostRewards; ++i) m_normal.Find("RewardBoard" + std::to_string(i)).SetActive(false);
    ShowBackground(giftbag);
    ShowPrices(giftbag);
    m_giftBox->SetSprite(ShutBox);
    m_giftBoxTween->SetFinished(Tied([this] { OpenBox(); }));
    m_giftBoxTween->Restart();
}

void UIGift::ShowBackground(const CloudGiftBag& bag) {
    constexpr float Overlap = 30;
    const auto picture = GetChildComponent<engine::Picture>("DownloadBg");
    mUIObject.Find("DefaultBg").SetActive(bag.img == nullptr);
    picture->Owner().SetActive(bag.img != nullptr);
    picture->SetTexture(bag.img);
    picture->SetSize({static_cast<float>(engine::Screen::Width()) + Overlap,
                      static_cast<float>(engine::Screen::Height()) + Overlap});
}

void UIGift::ShowPrices(const CloudGiftBag& bag) {
    constexpr float Never = 0.1f;
    const auto* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(bag.PayIndex);
    const std::string price = product == nullptr ? UIGiftBag::PriceText(bag.Price) : product->PriceStr;
    GetChildComponent<engine::Label>("PriceNow")->SetText(price);
    GetChildComponent<engine::Label>("OKText")->SetText(price);
    GetChildComponent<engine::Label>("PriceOld")
        ->SetText(Get("UIGiftOriginPrice") + " " + UIGiftBag::PriceText(bag.OriginalPrice));
    GetChildComponent<engine::Label>("PriceSale")->SetText(Percent(bag.Sale));
    const float removesAds = GameEnviroment::Instance().PurchaseRemoveAds;
    mUIObject.Find("AdsBoard")
        .SetActive(removesAds > Never && removesAds <= bag.Price && !GlobalVars::Ads().HasBuyRemoveAds());
}

// What is in it leaps out, one after the other.
void UIGift::OpenBox() {
    m_giftBox->SetSprite(OpenedBox);
    const GameRewards& rewards = m_bag->Rewards;
    const size_t count = std::min(rewards.Items.size(), MostRewards);
    if (count == 0) return;
    const engine::Object board = m_normal.Find("RewardBoard" + std::to_string(count));
    board.SetActive(true);
    for (size_t i = 0; i < count; ++i) {
        const engine::Object item = board.Child("RewardItem" + std::to_string(i + 1));
        BoxReward::Show(item, rewards.Items[i]);
        item.SetActive(false);
        FlyReward(i, item);
    }
}

void UIGift::FlyReward(size_t index, engine::Object item) {
    constexpr float Interval = 0.12f;
    AgileManager::Mode1("GiftPackFlyItem")
        ->Image(AgileAtlas::UISingle, RewardPicture::Of(m_bag->Rewards.Items[index]))
        .FromTo(m_giftBox->Owner().Position(), item.Position())
        .Dely(Interval * static_cast<float>(index))
        .OnAllComplete(Tied([this, index, item] { LandReward(index, item); }))
        .Play();
}

void UIGift::LandReward(size_t index, engine::Object item) {
    m_closeBtn->SetEnabled(true);
    item.SetActive(true);
    if (index + 1 == std::min(m_bag->Rewards.Items.size(), MostRewards)) ShowSale();
}

void UIGift::ShowSale() {
    const auto text = GetChildComponent<engine::TweenPosition>("SaleTxt");
    const auto picture = GetChildComponent<engine::TweenScale>("SaleImg");
    text->Owner().SetActive(true);
    text->SetFinished(Tied([picture] {
        picture->Owner().SetActive(true);
        picture->Restart();
    }));
    picture->SetFinished(Tied([this] { m_normal.Get<UIShaker>()->AddAShake(0.6f, 0.35f, 35); }));
    text->Restart();
}

void UIGift::OnConfirm() {
    if (m_bag->IsForVideos())
        WatchVideo();
    else
        GiftBagManager::Instance->BuyGiftBag(*m_bag, {});
}

void UIGift::RefreshVideos() {
    const GiftBagManager& packs = *GiftBagManager::Instance;
    const int watched = std::max(0, packs.WatchCount()), needed = static_cast<int>(std::lround(m_bag->Sale));
    m_closeBtn->SetEnabled(true);
    m_isStarting = false;
    m_video->Refresh();
    m_progressTxt->SetText(std::to_string(watched) + "/" + std::to_string(needed));
    m_progress->SetValue(static_cast<float>(watched) / static_cast<float>(std::max(1, needed)));
    GetChildComponent<engine::Label>("WatchMsg")->SetText(Get("GiftWatchVideos", {std::to_string(needed)}));
    ShowAdsCountDown();
    const std::vector<GameRewards::RewardValue>& rewards = m_bag->Rewards.Items;
    const engine::Object slots = m_ads.Find("Rewards");
    for (size_t i = 0; i < MostOfVideos; ++i) {
        const engine::Object item = slots.Child("Item" + std::to_string(i + 1));
        item.SetActive(i < rewards.size());
        if (i < rewards.size()) BoxReward::Show(item, rewards[i]);
    }
    slots.Get<engine::Grid>()->Reposition();
}

// A drop of light flies into the bar; once it has filled up, the video starts.
void UIGift::WatchVideo() {
    if (!m_video->CanPlay()) return;
    m_isStarting = true;
    m_closeBtn->SetEnabled(false);
    m_progressTarget = std::min(1.0f, m_progress->Value() + 1 / std::max(1.0f, m_bag->Sale));
    AgileManager::Mode1("GiftGuidFly")
        ->Image(AgileAtlas::UISingle, "EndRewardEffect")
        .FromTo(m_watchVideoBtn->Owner().Position(), m_progressTxt->Owner().Position())
        .OnAllComplete(Tied([this] { m_refreshProgress = IsStaying(); }))
        .Play();
}

void UIGift::OnUpdate() {
    constexpr float Speed = 2;  // bars a second
    UIWindow::OnUpdate();
    if (!m_bag || !m_bag->IsForVideos()) return;
    ShowAdsCountDown();
    m_watchVideoBtn->SetEnabled(m_video->CanPlay());
    if (!m_refreshProgress) return;
    const float value = m_progress->Value() + Speed * static_cast<float>(Timer::s_deltaTime);
    m_progress->SetValue(std::min(value, m_progressTarget));
    if (value < m_progressTarget) return;
    m_refreshProgress = false;
    GiftBagManager::Instance->BuyGiftBag(*m_bag, Tied([this] { RefreshVideos(); }));
    // Whoever doesn't watch to the end can try again.
    RefreshVideos();
}

void UIGift::ShowAdsCountDown() {
    const engine::TimeSpan left = GiftBagManager::Instance->AdsCDTime();
    m_timeCountDown->Owner().SetActive(left > engine::TimeSpan{});
    m_timeCountDown->SetText(StringHelper::GetTimeCountDownString(left));
}

#include "economy/UINoMoreHearts.h"

#include <algorithm>

#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PastMoment.h"
#include "core/PlayerDay.h"
#include "core/StringHelper.h"
#include "core/TitleTraits.h"
#include "economy/EconomyEvents.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/UIGetItem.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

constexpr const char *Source = "NoMoreHeart", *VideoSource = "WatchVideo";
constexpr PurchasedItem OneHeart = PurchasedItem::Item_AddOneHeart;
constexpr PurchasedItem AllHearts = PurchasedItem::Item_Hearts;
constexpr int NewestStage = 0;  // as EconomyEvents::StageWanted has it

int Owned(PurchasedItem item) {
    return GameUserItemManager::Instance->GetItemCount(item);
}
int HeartsIn(PurchasedItem item) {
    return item == OneHeart ? 1 : HeartManager::MaxHeartCount.Get();
}
bool HasHeartItem() {
    return Owned(OneHeart) > 0 || Owned(AllHearts) > 0;
}
bool IsInLevel() {
    return BaseApplication::BaseSingleton->CurStateEnum == StateEnum::Game;
}
// The level that was chosen there waits.
bool IsAtRiddle() {
    return GlobalVars::CurAppFlow() == TAppFlow::RiddleScreen;
}

}  // namespace

void UINoMoreHearts::Open(int stage) {
    ClickedStageNumber = stage;
    UIWindowManager::Singleton->GetUIWindow<UINoMoreHearts>()->PopUp(true);
}

void UINoMoreHearts::OnCreate() {
    UIWindow::OnCreate();
    const auto heartItem = [this](PurchasedItem item, const char* button, const char* owned) {
        const auto control = AddButtonClick(button, [this, item] { OnHeartItem(item); });
        return HeartItem{item, control, control->Owner().Get<engine::Label>("Label"),
                         GetChildComponent<engine::Label>(owned)};
    };
    m_items = {heartItem(OneHeart, "Heart1Btn", "FreeItem1"), heartItem(AllHearts, "Heart5Btn", "FreeItem5")};
    m_CountDown = GetChildComponent<engine::Label>("CountLabel");
    m_heartNum = GetChildComponent<engine::Label>("HeartNum");
    m_mapHeartFront = GetChildComponent<engine::Sprite>("HeartFront");
    m_heartLine = GetChildComponent<engine::Sprite>("HeartLine");
    m_getHeartParticle = GetChildComponent<engine::ParticleSystem>("HeartFullEffect");
    m_playBtn = mUIObject.Find("PlayGameBtn");
    m_askFriendHeartBtn = mUIObject.Find("AskFriendHeartBtn");
    m_watchVideoBtn = mUIObject.Find("WatchVideoBtn");
    m_adBoard = mUIObject.Find("AdBoard");
    m_heartRecoveringBoard = mUIObject.Find("HeartRecovering");
    m_heartMaxBoard = mUIObject.Find("HeartMax");
    m_video.emplace(*this, "WatchVideoBtn",
                    VideoButton::Offer{.Placement = PlacementID::freeLife,
                                       .Reward = [this] { OnVideoWatched(); },
                                       .IsOffered = [this] { return CanOfferVideo(); },
                                       .Question = [this] { return QuestionBeforeVideo(); }});

    AddButtonClick("PlayGameBtn", [this] { OnPlay(); });
    AddButtonClick("AskFriendHeartBtn", [] { EconomyEvents::HeartsWanted(); });
    AddButtonClick("GotoStoreBtn",
                   [] { BaseApplication::BaseSingleton->mCurGameState->PopUpStoreUI(StoreTab::COIN, true, Source); });
    AddButtonClick("CloseBtn", [this] {
        Close();
        if (IsInLevel()) GameState::Instance->BackToMap();
    });
}

void UINoMoreHearts::OnShow() {
    UIWindow::OnShow();
    // A game that is never closed has its videos anew each day, too.
    const engine::DateTime today = PlayerDay::Today();
    if (PlayerDay::IsLater(today, std::exchange(m_videoDay, today))) WatchVideoCount = 0;
    m_getHeartParticle->Owner().SetActive(false);
    HeartManager::RefreshHeart();
    RefreshHeartDisplay();
    if (HeartManager::HeartCount == 0) CountOutOfHearts();
}

// Once for each time that the hearts have run out.
void UINoMoreHearts::CountOutOfHearts() const {
    const int price = CapsConfig::GetItemPrice(OneHeart), coins = LocalUser::Current.Coins;
    if (!std::exchange(HeartManager::NoMoreHeartState, true)) {
        StatisticsData& statistics = *LocalUser::Current.GameStatistics;
        if (HasHeartItem())
            ++statistics.NoHeartWithItemCount;
        else if (price < coins)
            ++statistics.NoHeartWithCoinsCount;
    }
    GA::LogEvent("UI:NoMoreHeart Pop");
    if (!m_watchVideoBtn.IsActive() && coins < price && !HasHeartItem())
        GA::LogEvent("UI:MoreHeart Pop and No Coins and Items");
}

void UINoMoreHearts::RefreshHeartDisplay() {
    m_shownHearts = HeartManager::HeartCount;
    RefreshADBtn();
    const bool canPlay = m_shownHearts > 0 && (IsInLevel() || IsAtRiddle() || ClickedStageNumber >= 0);
    m_playBtn.SetActive(canPlay);
    m_askFriendHeartBtn.SetActive(!canPlay && !EconomyEvents::HeartsWanted.Empty() &&
                                  BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess);
    m_heartMaxBoard.SetActive(HeartManager::IsFullHeart());
    m_heartRecoveringBoard.SetActive(!HeartManager::IsFullHeart());
    m_heartNum->SetText(m_shownHearts);
    for (const HeartItem& offer : m_items) RefreshHeartItem(offer);
    GetChildComponent<engine::Grid>("Actions")->Reposition();
}

void UINoMoreHearts::RefreshHeartItem(const HeartItem& offer) const {
    const int owned = Owned(offer.item);
    offer.caption->SetText(Get(owned > 0 ? "UIUse" : "UIBuy"));
    const char* use = TitleTraits::Current().UseButton;
    offer.button->SetSprites(owned > 0 ? use : "BtnMidOrange", owned > 0 ? "ButtonGreenPressed" : "ButtonOrangePressed",
                             "ButtonDisabled");
    offer.button->SetEnabled(owned == 0 || !HeartManager::IsFullHeart());
    offer.owned->Owner().Parent().SetActive(owned > 0);
    offer.owned->SetText(owned);
    const engine::Object way = offer.button->Owner().Parent();
    way.Get<engine::Label>("Hearts")->SetText(HeartsIn(offer.item));
    way.Find("Price").SetActive(owned == 0);
    way.Get<engine::Label>("Price")->SetText(CapsConfig::GetItemPrice(offer.item));
}

// Without hearts, items and many coins, a player who hardly pays may watch a few.
bool UINoMoreHearts::CanOfferVideo() const {
    constexpr int FewCoins = 400, MostVideos = 6, Payer = 3;
    return !HeartManager::IsFullHeart() && !HasHeartItem() && LocalUser::Current.Coins <= FewCoins &&
           WatchVideoCount < MostVideos && LocalUser::Current.GetPayLevel() != Payer && HeartManager::HeartCount == 0;
}

void UINoMoreHearts::RefreshADBtn() {
    m_video->Refresh();
    m_adBoard.SetActive(HeartManager::IsFullHeart());
    if (!m_watchVideoBtn.IsActive() || !GameEnviroment::Instance().OpenCaldrixCloud) return;
    if (m_firstView == engine::DateTime()) m_firstView = GlobalVars::TimeNow();
    KeepInPast(m_firstView, GlobalVars::TimeNow());
    const bool givesHour = IsHourDue();
    const auto text = GetChildComponent<engine::Label>("WatchVideoText"),
               button = GetChildComponent<engine::Label>("VideoBtnTxt");
    text->SetText(Get(givesHour ? "UIWatchVideoClick1" : "UIWatchVideoClick"));
    button->SetText(Get(givesHour ? "UIWatch" : "UIWatchAdToGetHeart"));
}

VideoTip::Offer UINoMoreHearts::QuestionBeforeVideo() const {
    if (IsHourDue()) return {Get("ItemInfiniteHeart"), Get("UIWatchVideoClick1"), "Item_InfiniteHeart"};
    return {Get("TitleFreeHeart"), Get("WatchGetHeart"), "Item_AddOneHeart"};
}

// Once a day a video gives an hour of free hearts.
bool UINoMoreHearts::IsHourDue() const {
    return GameEnviroment::Instance().OpenCaldrixCloud && m_firstView != engine::DateTime() &&
           (GlobalVars::TimeNow() - m_firstView.Get()).TotalDays() >= 1;
}

void UINoMoreHearts::OnUpdate() {
    UIWindow::OnUpdate();
    HeartManager::RefreshHeart();
    if (!HeartManager::IsFullHeart()) ShowRecovery();
    if (m_shownHearts != HeartManager::HeartCount || m_heartMaxBoard.IsActive() != HeartManager::IsFullHeart())
        RefreshHeartDisplay();
}

// The heart fills until the next one has come; a line lies on what is in it, up to where the heart parts.
void UINoMoreHearts::ShowRecovery() {
    constexpr float Tip = 0.1f, Widest = 0.48f, Parting = 0.78f;
    const int interval = HeartManager::GetHeartInterval(), rest = HeartManager::SecondsToNextHeart();
    m_CountDown->SetText(StringHelper::GetTimeCountDownString(rest, true));
    const float filled = static_cast<float>(interval - rest) / static_cast<float>(std::max(1, interval));
    m_mapHeartFront->FillAmount = filled;
    const engine::Object line = m_heartLine->Owner();
    line.SetActive(filled > Tip && filled < Parting);
    line.SetLocalY((filled - 0.5f) * m_mapHeartFront->Height());
    line.SetLocalScale({std::min(1.0f, (filled - Tip) / (Widest - Tip)), 1, 1});
}

void UINoMoreHearts::OnPlay() {
    Close();
    if (IsInLevel() || IsAtRiddle()) return BaseApplication::BaseSingleton->mCurGameState->PopUpStageInfo();
    if (ClickedStageNumber >= 0) EconomyEvents::StageWanted(ClickedStageNumber);
}

void UINoMoreHearts::OnHeartItem(PurchasedItem item) {
    if (!GameUserItemManager::Instance->UseItem(item, 1, Source)) {
        GlobalVars::UsingItem = item;
        return UIWindowManager::Singleton->GetUIWindow<UIGetItem>()->PopUp(true);
    }
    engine::Button::ExpectSeen("a heart item");
    // With the last one gone, the button sells them.
    if (Owned(item) == 0) std::ranges::find(m_items, item, &HeartItem::item)->button->BeginAnew();
    GameAudio::PlaySound("Purchase");
    HeartManager::AddHeart(HeartsIn(item), Source);
    if (ClickedStageNumber == NoStage) ClickedStageNumber = NewestStage;
    m_getHeartParticle->Owner().SetActive(true);
    m_getHeartParticle->Play();
    RefreshHeartDisplay();
}

void UINoMoreHearts::OnVideoWatched() {
    ++WatchVideoCount;
    LocalUser::Current.LastWatchHeartVideoTick = GlobalVars::TimeNow().Ticks;
    const bool givesHour = IsHourDue();
    if (givesHour) {
        m_firstView = GlobalVars::TimeNow();
        GameUserItemManager::Instance->AddItem(PurchasedItem::Item_InfiniteHeart, 1, VideoSource,
                                               engine::TimeSpan::FromHours(1));
        GA::LogEvent("Ads:GetLimitHeart");
        HudManager::Current().FlyItem(PurchasedItem::Item_InfiniteHeart, m_mapHeartFront->Owner(), 1, {});
    } else {
        HeartManager::AddHeart(1, VideoSource);
        GA::LogEvent("Ads:GetHeart");
    }
    UIMessageBox::Show(Get(givesHour ? "UIGotHeartLimit" : "UIGotHeart"), true);
}

void UINoMoreHearts::OnHideEffectPlayOver() {
    UIWindow::OnHideEffectPlayOver();
    if (GlobalVars::CurAppFlow() == TAppFlow::Map) EconomyEvents::HeartsWindowHid();
}

#include "levelui/ResultAds.h"

#include "ads/RemoveAdsOffer.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ServerFlag.h"
#include "core/Timer.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Label.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"

namespace {

constexpr int ExtraCoins = 15;

int CoinsOfVideo() {
    return GameEnviroment::Instance().AdsCoins + ExtraCoins;
}

}  // namespace

ResultAds::ResultAds(UIWindow& result)
    : m_result(result),
      m_adsGoldBoard(result.mUIObject.Find("AdsGoldBoard")),
      m_removeAdsBtn(result.mUIObject.Find("RemoveAdsBtn")),
      levelEnd(GameEnviroment::Instance().GetAdsId(PlacementID::levelEnd)),
      m_video(result, "AdsGoldBtn",
              {.Placement = PlacementID::LevelTo,
               .Reward = [this] { GiveCoins(); },
               .IsOffered = [this] { return m_hasRoom; },
               .Board = "AdsGoldBoard"}) {
    result.AddButtonClick("RemoveAdsBtn", [this] {
        RemoveAdsOffer::Buy("RemoveAds:RetryUI", Tied([this] { m_removeAdsBtn.SetActive(false); }));
    });
}

bool ResultAds::IsEligible() {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.TestAD) return true;
    if (GlobalVars::Ads().HasBuyRemoveAds()) return false;
    const int openStage = GlobalVars::ABTest == 0 ? build.AdsPopStage
                                                  : ServerFlag::Instance().GetIntFlag("OpenAdLevel", build.AdsPopStage);
    return build.OpenCaldrixCloud || GlobalVars::CurStageNum >= openStage;
}

// How many results a paying player sees for one ad. From some stage on only losses are paced, and later none.
int ResultAds::Threshold(bool isWon) {
    constexpr int LastPaced = 100, LastPacedWin = 30;
    constexpr int ResultsOf[] = {0, 2, 3, 3};  // by how likely the player is to pay
    const int stage = GlobalVars::CurStageNum;
    const bool isPaced = stage <= (isWon ? LastPacedWin : LastPaced);
    const bool isOnRoad = LevelKind::Current().IsStage() && !GameEnviroment::Instance().OpenCaldrixCloud;
    return isPaced && isOnRoad ? ResultsOf[LocalUser::Current.GetPayLevel()] : 0;
}

bool ResultAds::Show(bool withInterval) {
    if (!GlobalVars::Ads().ShowInsertAD(withInterval, levelEnd)) return false;
    GlobalVars::Ads().HasPopAdsInGameMode = true;
    m_showCount = 0;
    GA::LogEvent("Ads:ShowGameAD in RetryUI");
    return true;
}

void ResultAds::ShowInsertAd(bool isWon) {
    m_hasShowInsert = m_isDue = false;
    if (!IsEligible()) return;
    ++m_showCount;
    GlobalVars::RefreshADInterval();
    m_isDue = m_showCount >= Threshold(isWon) || GameEnviroment::Instance().TestAD;
    if (m_isDue) m_hasShowInsert = Show(true);
}

void ResultAds::ShowAdAtEnd() {
    if (m_isDue && !m_hasShowInsert) Show(false);
}

void ResultAds::ShowAdsBoard(bool hasRoom) {
    m_hasRoom = hasRoom;
    m_adsGoldBoard.Get<engine::Label>("AdsGoldNum")->SetText("+" + std::to_string(CoinsOfVideo()));
    m_video.Refresh();
    m_removeAdsBtn.SetActive(m_hasShowInsert && RemoveAdsOffer::IsOpen());
}

// The counter stays until the coins have landed in it.
void ResultAds::GiveCoins() {
    constexpr int Icons = 10;
    constexpr double Landed = 2;
    PaymentManager::GetInstance().AddCoins(CoinsOfVideo(), "WatchVideo", true);
    GA::LogEvent("Ads:GetCoinsFromUIRetry");
    HudManager::Current().SetShowItem({.bShowCoins = true, .bShowHeart = true});
    HudManager::Current().UpdateItems(false);
    HudManager::Current().PlayFlyEffect(HudFlyEffect::Gold, m_adsGoldBoard.Find("AdsGoldBtn"), Icons);
    m_hasRoom = false;
    m_video.Refresh();
    Timer::AddDelayFunc(Landed, m_result.WhileOpen([] { HudManager::Current().HideAllItem(false); }));
}

#include "levelui/ResultAds.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ServerFlag.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Label.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/UIWindow.h"

namespace {

constexpr int ExtraCoins = 15;

int CoinsOfVideo() {
    return GameEnviroment::Instance().AdsCoins + ExtraCoins;
}

}  // namespace

ResultAds::ResultAds(UIWindow& result)
    : m_adsGoldBoard(result.mUIObject.Find("AdsGoldBoard")),
      levelEnd(GameEnviroment::Instance().GetAdsId(PlacementID::levelEnd)),
      videoId(GameEnviroment::Instance().GetAdsId(PlacementID::LevelTo)) {
    result.AddButtonClick("AdsGoldBtn", [this] { WatchForCoins(); });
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
    IAdsAdapter& ads = GlobalVars::Ads();
    if (!(withInterval ? ads.ShowInsertAD(true, levelEnd) : ads.ShowInsertAD(levelEnd))) return false;
    ads.HasPopAdsInGameMode = true;
    m_showCount = 0;
    GA::LogBoth("Ads:ShowGameAD in RetryUI");
    return true;
}

void ResultAds::ShowInsertAd(bool isWon) {
    m_hasShowInsert = false;
    if (!IsEligible()) return;
    ++m_showCount;
    GlobalVars::RefreshADInterval();
    if (m_showCount >= Threshold(isWon) || GameEnviroment::Instance().TestAD) m_hasShowInsert = Show(true);
}

void ResultAds::ShowAdAtEnd() {
    if (!m_hasShowInsert) Show(false);
}

void ResultAds::ShowAdsBoard(bool hasRoom) const {
    m_adsGoldBoard.SetActive(hasRoom && GlobalVars::Ads().IsGiftAdAvailable(videoId));
    m_adsGoldBoard.Get<engine::Label>("AdsGoldNum")->SetText("+" + std::to_string(CoinsOfVideo()));
}

void ResultAds::WatchForCoins() {
    HudManager::Current().SetShowItem({.bShowCoins = true, .bShowHeart = true});
    HudManager::Current().UpdateItems(false);
    GlobalVars::Ads().ShowGiftAd(Tied([this, gold = CoinsOfVideo()] {
                                     constexpr int Icons = 10;
                                     GA::LogBoth("Ads:GetCoinsFromUIRetry");
                                     PaymentManager::GetInstance().AddCoins(gold, "WatchVideo", true);
                                     HudManager::Current().PlayFlyEffect(HudFlyEffect::Gold,
                                                                         m_adsGoldBoard.Find("AdsGoldBtn"), Icons);
                                     HudManager::Current().HideAllItem(false);
                                     ShowAdsBoard(false);
                                 }),
                                 videoId);
}

#include "levelui/SpinOffer.h"

#include "core/GA.h"
#include "core/ServerFlag.h"
#include "core/Timer.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Localization.h"
#include "events/ActivityManager.h"
#include "play/GameLogic.h"

namespace {

// Empty where the events have not begun.
LuckyDraw::Wheel Rows() {
    const ActivityManager* activities = ActivityManager::Instance;
    return activities == nullptr ? LuckyDraw::Wheel() : activities->Draw.GetGgameEndLuckyDrawRewardData();
}

}  // namespace

SpinOffer::SpinOffer(UIWindow& window, engine::Call whenMovesAreWon)
    : m_spinDraw(window.mUIObject, Rows(), "SpinBoard", Tied([this] { OnGet(); })),
      m_watchVideoHintBoard(window.mUIObject.Find("WatchVideoHintBoard")),
      m_spinlbl(window.GetChildComponent<engine::Label>("SpinLabel")),
      m_whenMovesAreWon(std::move(whenMovesAreWon)),
      m_video({.Placement = PlacementID::fiveMoves, .Reward = [this] { Turn(); }}, &window) {
    window.AddButtonClick("PlayVideoBtn", [this] { OnPlaySpinAds(); });
}

void SpinOffer::Open(bool isWanted) {
    constexpr int Seconds = 9, DefaultPause = 2, Minute = 60;
    m_spinDraw.Hide();
    m_watchVideoCD = ServerFlag::Instance().GetIntFlag("WatchDownInterval", DefaultPause);
    const double now = Timer::GetSysTimeSinceStartUp();
    const bool isPaused = m_lastWatchVideoTime > 0 && now - m_lastWatchVideoTime < m_watchVideoCD * Minute;
    const bool isOffered = isWanted && !isPaused && !Rows().empty() && m_video.CanPlay();
    m_countDown = Seconds;
    m_lastCountDownTime = isOffered ? now : 0;
    m_watchVideoHintBoard.SetActive(isOffered);
    ShowCountDown();
}

void SpinOffer::ShowCountDown() const {
    m_spinlbl->SetText(engine::Localization::Get("SpinCountDown", {std::to_string(m_countDown)}));
}

void SpinOffer::Update() {
    m_spinDraw.Update();
    m_watchVideoHintBoard.SetActive(m_lastCountDownTime > 0);
    const double now = Timer::GetSysTimeSinceStartUp();
    if (m_lastCountDownTime == 0 || now - m_lastCountDownTime <= 1) return;
    m_lastCountDownTime = --m_countDown > 0 ? now : 0;
    ShowCountDown();
}

void SpinOffer::OnPlaySpinAds() {
    m_spinDraw.Reset();
    m_video.Tap();
}

void SpinOffer::Turn() {
    ++GameLogic::Singleton->RuntimeStatistics().watchAdsCount;
    m_lastWatchVideoTime = Timer::GetSysTimeSinceStartUp();
    GA::LogEvent("Ads:SpinGameEnd");
    Hide();
    m_spinDraw.RefreshDrawCoin();
    m_spinDraw.StartDraw(ActivityManager::Instance->Draw.LuckyDrawGameEndGold());
}

// Any item stands for the moves.
void SpinOffer::OnGet() {
    m_spinDraw.Stop();
    m_spinDraw.Hide();
    const GameRewards::RewardValue& prize = m_spinDraw.Won().rewards.Items.at(0);
    if (prize.Type == GameRewardType::Item) return m_whenMovesAreWon();
    PaymentManager::GetInstance().AddCoins(prize.Value, LevelKind::Current().SourceOfSpin(), true);
}

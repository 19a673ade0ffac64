#include "events/UIEventReward.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"

namespace {

constexpr double Pause = 0.2;  // after the flight

}  // namespace

void UIEventReward::OnCreate() {
    UIWindow::OnCreate();
    m_videoId = GameEnviroment::Instance().GetAdsId(m_placement);
    AddButtonClick("ButtonClaim", [this] { OnClickClaim(); });
    AddButtonClick("ButtonClaimDouble", [this] { OnClickClaimDouble(); });
    AddButtonClick("ButtonClose", [this] { Close(); });
}

void UIEventReward::OnOpen() {
    UIWindow::OnOpen();
    m_rewards = Due();
    m_isClaimed = m_hasArrived = m_isBonusTaken = false;
}

void UIEventReward::OnShow() {
    UIWindow::OnShow();
    EventRewards::Show(mUIObject, m_rewards);
    RefreshButtons();
}

bool UIEventReward::HasBonus() const {
    return !m_isBonusTaken && GlobalVars::Ads().IsGiftAdAvailable(m_videoId);
}

void UIEventReward::RefreshButtons() const {
    mUIObject.Find("ButtonClaim").SetActive(!m_isClaimed);
    mUIObject.Find("ButtonClose").SetActive(m_hasArrived);
    mUIObject.Find("ButtonClaimDouble").SetActive(HasBonus() && (m_hasArrived || (m_offersBonusFirst && !m_isClaimed)));
}

void UIEventReward::OnClickClaim() {
    if (std::exchange(m_isClaimed, true)) return;
    RefreshButtons();
    Give(m_rewards);
    EventRewards::Fly(mUIObject, m_rewards,
                      Tied([this] { Timer::AddDelayFunc(Pause, Tied([this] { OnArrived(); })); }));
}

void UIEventReward::OnArrived() {
    m_hasArrived = true;
    if (!HasBonus()) return Close();
    OfferBonus();
    RefreshButtons();
}

void UIEventReward::OnClickClaimDouble() {
    if (!HasBonus()) return;
    m_isBonusTaken = true;
    GlobalVars::Ads().ShowGiftAd(Tied([this] {
                                     RefreshButtons();
                                     GiveBonus();
                                 }),
                                 m_videoId);
}

void UIEventReward::CloseLater(double seconds) {
    Timer::AddDelayFunc(seconds, WhileOpen([this] { Close(); }));
}

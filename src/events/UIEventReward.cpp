/*
 * Runs a window in which a reward is claimed, flies off and may be followed by a video bonus.
 * OnOpen fetches the reward through Due and clears the three flags that drive the buttons; the
 * claim calls Give, and OnArrived follows after the flight and a pause. Subclasses fill in what is
 * due, how it is given and what the bonus brings.
 */
#include "events/UIEventReward.h"

#include "core/Timer.h"

namespace {

constexpr double PauseAfterFlight = 0.2;

}  // namespace

void UIEventReward::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonClaim", [this] { OnClickClaim(); });
    m_video.emplace(*this, "ButtonClaimDouble",
                    VideoButton::Offer{.Placement = m_placement,
                                       .Reward =
                                           [this] {
                                               // Set before RefreshButtons, which would otherwise
                                               // find the bonus still on offer.
                                               m_isBonusTaken = true;
                                               RefreshButtons();
                                               GiveBonus();
                                           },
                                       .IsOffered = [this] { return IsBonusOffered(); }});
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

bool UIEventReward::IsBonusOffered() const {
    // With m_offersBonusFirst the bonus is on offer before the claim, gone during the flight and
    // back on arrival; without it, only after arrival.
    return !m_isBonusTaken && (m_hasArrived || (m_offersBonusFirst && !m_isClaimed));
}

void UIEventReward::RefreshButtons() {
    mUIObject.Find("ButtonClaim").SetActive(!m_isClaimed);
    mUIObject.Find("ButtonClose").SetActive(m_hasArrived);
    m_video->Refresh();
}

void UIEventReward::OnClickClaim() {
    // A second tap finds the flag already set, so Give runs once an opening.
    if (std::exchange(m_isClaimed, true)) return;
    RefreshButtons();
    Give(m_rewards);
    EventRewards::Fly(mUIObject, m_rewards,
                      Tied([this] { Timer::AddDelayFunc(PauseAfterFlight, Tied([this] { OnArrived(); })); }));
}

void UIEventReward::OnArrived() {
    m_hasArrived = true;
    if (!m_video->CanPlay()) return Close();
    OfferBonus();
    RefreshButtons();
}

void UIEventReward::CloseLater(double seconds) {
    Timer::AddDelayFunc(seconds, WhileOpen([this] { Close(); }));
}

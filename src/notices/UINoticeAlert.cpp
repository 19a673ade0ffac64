/*
 * Shows the message and the present given to SetPushItem, which has to be called before the window
 * is shown. Claim asks the manager first and closes at once if it refuses. Otherwise it grants the
 * present and only then lets the flight play.
 */
#include "notices/UINoticeAlert.h"

#include "core/GA.h"
#include "core/Timer.h"
#include "economy/RewardGranter.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "events/EventRewards.h"
#include "ui/FlightEnd.h"

void UINoticeAlert::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("MidBtn", [this] { Claim(); });
}

void UINoticeAlert::OnShow() {
    UIWindow::OnShow();
    GetChildComponent<engine::Button>("MidBtn")->SetEnabled(true);
    GetChildComponent<engine::Label>("MessageLabel")->SetText(m_item.Content);
    // The unpacked list is kept, so that what is shown, granted and flown is the same.
    m_item.Rewards = RewardGranter::Unpacked(m_item.Rewards);
    EventRewards::Show(mUIObject, m_item.Rewards);
}

bool UINoticeAlert::IsOver() {
    return NotificationManager::Instance == nullptr || !NotificationManager::Instance->IsPresentDue();
}

// The message goes in the step in which the present comes, so a game that ends gives neither two nor none.
void UINoticeAlert::Claim() {
    constexpr double Pause = 2;
    if (!NotificationManager::Instance->Take()) return Close();
    GetChildComponent<engine::Button>("MidBtn")->SetEnabled(false);
    RewardGranter::Grant(m_item.Rewards, "BackUser");
    // The flight and the pause of two seconds each take a part of one end, whose action closes the
    // window.
    const FlightEnd end(WhileOpen([this] { Close(); }));
    EventRewards::Fly(mUIObject, m_item.Rewards, end.Part());
    GA::LogEvent("Notification:BackUser");
    Timer::AddDelayFunc(Pause, end.Part());
}

/*
 * Fills a bar by the time that passes while the window stays up, and then sends the player to the
 * neighbouring area. ShowChangeProgress stores the target before the window appears, and OnUpdate
 * hands it to MapController once the bar is full. Hide or an open pop-up ends the wait without a
 * journey.
 */
#include "map/UIChangeMapProgress.h"

#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "ui/UIWindowManager.h"

void UIChangeMapProgress::ShowChangeProgress(int area, bool toNextMap) {
    constexpr float Place = 420;
    auto& window = *UIWindowManager::Singleton->GetUIWindow<UIChangeMapProgress>();
    window.m_gotoMapIndex = toNextMap ? area + 1 : area - 1;
    window.body.SetLocalY(toNextMap ? Place : -Place);
    // The index counts from 0 and the text from 1: going on from area 3, the target is 4 and the
    // text says 5.
    window.m_msg->SetText(engine::Localization::Get("GoToMap", {std::to_string(window.m_gotoMapIndex + 1)}));
    window.ShowWindow();
}

void UIChangeMapProgress::Hide() {
    if (auto* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIChangeMapProgress>()) window->HideWindow(true);
}

void UIChangeMapProgress::OnCreate() {
    UIWindow::OnCreate();
    m_progress = GetChildComponent<engine::Sprite>("ProgressImg");
    body = mUIObject.Find("Body");
    m_msg = GetChildComponent<engine::Label>("Msg");
}

void UIChangeMapProgress::OnShow() {
    UIWindow::OnShow();
    m_progress->FillAmount = 0;
    m_changeMap = false;
}

void UIChangeMapProgress::OnUpdate() {
    UIWindow::OnUpdate();
    // The flag is cleared in OnShow and set again when the bar is full, so one showing starts at
    // most one journey.
    if (m_changeMap || !IsStaying()) return;
    if (MapWindows::IsPopUpOpen()) {
        m_progress->FillAmount = 0;
        return HideWindow(true);
    }
    m_progress->FillAmount += static_cast<float>(engine::Time::FrameTime());
    if (m_progress->FillAmount < 1) return;
    m_changeMap = true;
    HideWindow(true);
    MapController::Instance->TravelTo(m_gotoMapIndex);
}

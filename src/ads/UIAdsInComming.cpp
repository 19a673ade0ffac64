/*
 * Shows a window only if the ad is ready, keeps interval and id in it, and lets OnUpdate ask for
 * the ad once more than a second has passed.
 */
#include "ads/UIAdsInComming.h"

#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "ui/UIWindowManager.h"

bool UIAdsInComming::ShowInsert(bool withInterval, const std::string& insertId) {
    if (!GlobalVars::Ads().IsInsertADReady(insertId)) return false;
    UIAdsInComming& window = *UIWindowManager::Singleton->GetUIWindow<UIAdsInComming>();
    window.m_withInterval = withInterval;
    window.m_insertId = insertId;
    window.m_startTime = Timer::GetSysTimeSinceStartUp();
    window.ShowWindow();
    return true;
}

void UIAdsInComming::OnUpdate() {
    constexpr double Pause = 1;
    UIWindow::OnUpdate();
    if (m_startTime == 0 || Timer::GetSysTimeSinceStartUp() - m_startTime <= Pause) return;
    // Zeroed first, so that no later update asks for the same ad again.
    m_startTime = 0;
    HideWindow(true);
    GlobalVars::Ads().ShowInsertAD(m_withInterval, m_insertId);
}

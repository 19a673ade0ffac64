/*
 * Swaps the parts of a waiting window for placeholders and back, and runs an action when the wait
 * lasts too long. The deadlines lie in one static map, which LoadingData fills and Update works
 * off.
 */
#include "ui/WindowHelper.h"

#include <algorithm>

#include "core/Timer.h"
#include "ui/UIWindow.h"

void WindowHelper::LoadingData(const UIWindow& popwindow, bool bShowWindow, engine::Call timeOutFunc) {
    Placeholders found;
    if (popwindow.mUIObject) popwindow.mUIObject.GetAll(found);
    LoadingData(popwindow, found, bShowWindow, std::move(timeOutFunc));
}

void WindowHelper::LoadingData(const UIWindow& popwindow, const Placeholders& loadingItemList, bool bShowWindow,
                               engine::Call timeOutFunc) {
    constexpr double TimeOut = 15;
    m_timeOuts.erase(&popwindow);
    if (bShowWindow && timeOutFunc)
        m_timeOuts[&popwindow] = {Timer::GetSysTimeSinceStartUp() + TimeOut, std::move(timeOutFunc)};
    for (const engine::Ref<LoadingConnector>& item : loadingItemList) {
        if (item->transfromToLoad) item->transfromToLoad.SetActive(!bShowWindow);
        item->Owner().SetActive(bShowWindow);
    }
}

void WindowHelper::Update() {
    const double now = Timer::GetSysTimeSinceStartUp();
    // One action a step: where several are due, the rest follow in later steps, so no search goes
    // on over a map that an action has changed.
    const auto due = std::ranges::find_if(m_timeOuts, [now](const auto& one) { return one.second.Time < now; });
    if (due == m_timeOuts.end()) return;
    // The action may begin or end others.
    const engine::Call action = std::move(due->second.Action);
    m_timeOuts.erase(due);
    action();
}

void LoadingConnector::OnUpdate() {
    if (!loadingLabel || loadingTextAnimInterval <= 0) return;
    constexpr int Steps = 4;
    // At 0.5 s a dot, 1.2 s gives two dots, 1.6 s three, and 2.0 s begins again with none.
    const int count = static_cast<int>(Timer::GetSysTimeSinceStartUp() / loadingTextAnimInterval) % Steps;
    // The label is written only when the count changes, so it keeps its first text until the count
    // leaves 0.
    if (count == m_lastCount) return;
    m_lastCount = count;
    std::string dots;
    for (int i = 0; i < count; ++i) dots += ". ";
    loadingLabel->SetText(dots);
}

void LoadingConnector::Describe(engine::Fields& fields) {
    fields.Add("loadingLabel", &LoadingConnector::loadingLabel)
        .Add("transfromToLoad", &LoadingConnector::transfromToLoad)
        .Add("loadingTextAnimInterval", &LoadingConnector::loadingTextAnimInterval);
}

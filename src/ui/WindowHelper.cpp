#include "ui/WindowHelper.h"

#include "core/Timer.h"
#include "ui/UIWindow.h"

void WindowHelper::LoadingData(const UIWindow& popwindow, bool bShowWindow, engine::Call timeOutFunc) {
    Placeholders found;
    if (popwindow.mUIObject) popwindow.mUIObject.GetAll(found);
    LoadingData(found, bShowWindow, std::move(timeOutFunc));
}

void WindowHelper::LoadingData(const Placeholders& loadingItemList, bool bShowWindow, engine::Call timeOutFunc) {
    constexpr double TimeOut = 15;
    const bool isArmed = bShowWindow && timeOutFunc;
    m_timeOutTime = isArmed ? Timer::GetSysTimeSinceStartUp() + TimeOut : 0;
    m_timeOutFunc = isArmed ? std::move(timeOutFunc) : nullptr;
    for (const engine::Ref<LoadingConnector>& item : loadingItemList) {
        if (item->transfromToLoad) item->transfromToLoad.SetActive(!bShowWindow);
        item->Owner().SetActive(bShowWindow);
    }
}

void WindowHelper::Update() {
    if (m_timeOutTime == 0 || Timer::GetSysTimeSinceStartUp() <= m_timeOutTime) return;
    m_timeOutTime = 0;
    std::exchange(m_timeOutFunc, nullptr)();
}

void LoadingConnector::OnUpdate() {
    if (!loadingLabel || loadingTextAnimInterval <= 0) return;
    constexpr int Steps = 4;
    const int count = static_cast<int>(Timer::GetSysTimeSinceStartUp() / loadingTextAnimInterval) % Steps;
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

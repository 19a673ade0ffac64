#include "ui/UIWait.h"

#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"

void UIWait::StartWait(float sec, const std::string& textStr, Action finishCallBack, Action timeOutCallBack) {
    constexpr float CancelTime = 5;
    PopUp(true);
    m_finishFunc = std::move(finishCallBack);
    m_cancelTime = CancelTime;
    Arm(sec, textStr, std::move(timeOutCallBack));
}

void UIWait::StartWaitWithoutPop(float sec, const std::string& textStr, Action finishCallBack, Action timeOutCallBack) {
    ShowWindow();
    m_finishFunc = std::move(finishCallBack);
    m_cancelTime = 0;
    Arm(sec, textStr, std::move(timeOutCallBack));
}

void UIWait::StartWaitWithParam(float sec, const std::string& textStr,
                                engine::Callback<void(KiiLoginState)> finishCallBack, Action timeOutCallBack) {
    PopUp(false);
    m_finishFuncWithParam = std::move(finishCallBack);
    Arm(sec, textStr, std::move(timeOutCallBack));
}

void UIWait::StartWaitRewardCode(float sec, const std::string& textStr,
                                 engine::Callback<void(RewardState, const CloudReward*)> finishCallBack,
                                 Action timeOutCallBack) {
    ShowWindow();
    m_finishFuncRewardCode = std::move(finishCallBack);
    Arm(sec, textStr, std::move(timeOutCallBack));
}

void UIWait::Arm(float sec, const std::string& textStr, Action timeOutCallBack) {
    m_timeOutFunc = std::move(timeOutCallBack);
    m_cancelFunc = nullptr;
    ShowBusy(true);  // the box may still stand there since a time-out
    SetString(textStr);
    m_waitStartTime = Timer::GetSysTimeSinceStartUp();
    m_timeOut = sec;
}

// The box goes first: what the action opens must stay open.
template <typename... Answer>
void UIWait::Finish(engine::Callback<void(Answer...)>& waiting, std::type_identity_t<Answer>... answer) {
    const auto action = std::exchange(waiting, nullptr);
    m_cancelFunc = nullptr;
    Close();
    if (action) action(answer...);
}

void UIWait::EndWait() {
    if (Visible()) Finish(m_finishFunc);
}
void UIWait::EndWaitWithoutPop() {
    Finish(m_finishFunc);
}
void UIWait::EndWait(KiiLoginState state) {
    Finish(m_finishFuncWithParam, state);
}
void UIWait::EndWait(RewardState state, const CloudReward* reward) {
    Finish(m_finishFuncRewardCode, state, reward);
}

void UIWait::SetString(const std::string& str) {
    m_msgLabel->SetText(str);
}

void UIWait::OnCreate() {
    UIWindow::OnCreate();
    m_msgLabel = GetChildComponent<engine::Label>("IntroduceLabel");
    m_CancelBtn = AddButtonClick("CancelBtn", [this] { OnCancel(); })->Owner();
    m_timeout = mUIObject.Find("TimeOut");
    m_loading = mUIObject.Find("Loading");
}

void UIWait::OnShow() {
    UIWindow::OnShow();
    ShowBusy(true);
}

void UIWait::ShowBusy(bool isBusy) {
    m_CancelBtn.SetActive(!isBusy);
    m_timeout.SetActive(!isBusy);
    m_loading.SetActive(isBusy);
}

void UIWait::OnHide() {
    UIWindow::OnHide();
    m_waitStartTime = 0;
    m_cancelTime = 0;
}

void UIWait::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    if (const Action action = std::exchange(m_cancelFunc, nullptr)) action();
}

void UIWait::OnUpdate() {
    UIWindow::OnUpdate();
    if (!Visible() || WindowState() == UIWindowStateEnum::PlayingHideEffect) return;
    const double waited = Timer::GetSysTimeSinceStartUp() - m_waitStartTime;
    // A box that nobody waits with any more, as when it comes back from below another pop-up, must not stay for ever.
    if (m_waitStartTime == 0 || (m_cancelTime > 0 && waited > m_cancelTime)) m_CancelBtn.SetActive(true);
    if (m_waitStartTime > 0 && waited > m_timeOut) TimeOut();
}

void UIWait::TimeOut() {
    m_waitStartTime = 0;
    m_finishFunc = nullptr;
    m_finishFuncWithParam = nullptr;
    m_finishFuncRewardCode = nullptr;
    m_cancelFunc = nullptr;
    const Action action = std::exchange(m_timeOutFunc, nullptr);
    if (action || IsPopUp()) Close();
    if (action) return action();
    SetString(engine::Localization::Get("ServerTimeOut"));
    ShowBusy(false);
}

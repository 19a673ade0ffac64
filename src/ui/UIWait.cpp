/*
 * Keeps a list of running waits and shows the text of the last one in a single box. The Start
 * methods bring up the box and hand over to Begin, which books the wait and sets a delayed call
 * for its time-out. A wait leaves the list through Take, called by Finish or GiveUp, or together
 * with the others in OnCloseWindow. Actions run after their wait has left the list, so one may
 * start a new wait, and a number that comes too late finds nothing.
 */
#include "ui/UIWait.h"

#include <algorithm>

#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"

int UIWait::StartWait(float sec, const std::string& textStr, Action finishCallBack, Action timeOutCallBack) {
    constexpr float CancelTime = 5;
    PopUp(true);
    const int wait = Begin(sec, textStr, std::move(finishCallBack), std::move(timeOutCallBack), true);
    // Must follow Begin, since the time goes to the last wait of the list: set earlier, it would
    // land on another wait or on none.
    SetCancelDisplayTime(CancelTime);
    return wait;
}

int UIWait::StartWaitWithoutPop(float sec, const std::string& textStr, Action finishCallBack, Action timeOutCallBack) {
    ShowWindow();
    return Begin(sec, textStr, std::move(finishCallBack), std::move(timeOutCallBack), false);
}

int UIWait::StartWaitWithParam(float sec, const std::string& textStr,
                               engine::Callback<void(KiiLoginState)> finishCallBack, Action timeOutCallBack) {
    PopUp(false);
    return Begin(sec, textStr, std::move(finishCallBack), std::move(timeOutCallBack), true);
}

int UIWait::StartWaitRewardCode(float sec, const std::string& textStr,
                                engine::Callback<void(RewardState, const CloudReward*)> finishCallBack,
                                Action timeOutCallBack) {
    ShowWindow();
    return Begin(sec, textStr, std::move(finishCallBack), std::move(timeOutCallBack), false);
}

int UIWait::Begin(float sec, const std::string& textStr, FinishAction finish, Action timeOut, bool isPopUp) {
    // Numbers count up from 1, so a variable that still holds 0 matches no wait.
    const int number = ++m_lastNumber;
    Wait& wait = m_waits.emplace_back();
    wait.Number = number;
    wait.Text = textStr;
    wait.IsPopUp = isPopUp;
    wait.Start = Timer::GetSysTimeSinceStartUp();
    wait.TimeOut = sec;
    wait.OnFinish = std::move(finish);
    wait.OnTimeOut = std::move(timeOut);
    ShowLatest();
    // Not in the box's own step, which rests while another window covers it.
    Timer::AddDelayFunc(Tied([this, number] { return HasTimedOut(number); }), Tied([this, number] { GiveUp(number); }));
    return number;
}

// Also true for one that is over, so that nobody asks for it any more.
bool UIWait::HasTimedOut(int number) const {
    const auto wait = std::ranges::find(m_waits, number, &Wait::Number);
    // With a time-out of 60 and a start at 100, this turns true once the clock is past 160.
    return wait == m_waits.end() || Timer::GetSysTimeSinceStartUp() - wait->Start > wait->TimeOut;
}

void UIWait::GiveUp(int number) {
    const std::optional<Wait> wait = Take(number);
    if (!wait) return;
    // The box stays only where no action handles the time-out, the wait was no pop-up and no other
    // wait needs the box. Its cancel button then closes it.
    const bool isTold = !wait->OnTimeOut && !wait->IsPopUp && m_waits.empty();
    if (isTold) {
        SetString(engine::Localization::Get("ServerTimeOut"));
        return ShowBusy(false);
    }
    if (m_waits.empty()) Close();
    if (wait->OnTimeOut) wait->OnTimeOut();
}

std::optional<UIWait::Wait> UIWait::Take(int number) {
    const auto found = std::ranges::find(m_waits, number, &Wait::Number);
    if (found == m_waits.end()) return std::nullopt;
    // Moved out before the erase, which destroys the element. ShowLatest then turns to the wait
    // that is now last, if there is one.
    Wait wait = std::move(*found);
    m_waits.erase(found);
    ShowLatest();
    return wait;
}

// The box goes first: what the action opens must stay open.
template <typename... Answer>
void UIWait::Finish(int number, Answer... answer) {
    const std::optional<Wait> wait = Take(number);
    if (!wait) return;
    if (m_waits.empty()) Close();
    // A wait that is ended with answers of another kind than its action takes is over all the
    // same, but the action doesn't run.
    const auto* action = std::get_if<engine::Callback<void(Answer...)>>(&wait->OnFinish);
    if (action != nullptr && *action) (*action)(answer...);
}

void UIWait::EndWait(int wait) {
    Finish(wait);
}
void UIWait::EndWait(int wait, KiiLoginState state) {
    Finish(wait, state);
}
void UIWait::EndWait(int wait, RewardState state, const CloudReward* reward) {
    Finish(wait, state, reward);
}

void UIWait::SetString(const std::string& str) {
    if (!m_waits.empty()) m_waits.back().Text = str;
    m_msgLabel->SetText(str);
}
void UIWait::SetCancelDisplayTime(float second) {
    if (!m_waits.empty()) m_waits.back().CancelTime = second;
}
void UIWait::SetCancelAction(Action action) {
    if (!m_waits.empty()) m_waits.back().OnCancel = std::move(action);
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

void UIWait::ShowLatest() {
    if (m_waits.empty()) return;
    ShowBusy(true);  // the box may still stand there since a time-out
    m_msgLabel->SetText(m_waits.back().Text);
}

void UIWait::ShowBusy(bool isBusy) {
    m_CancelBtn.SetActive(!isBusy);
    m_timeout.SetActive(!isBusy);
    m_loading.SetActive(isBusy);
}

void UIWait::OnUpdate() {
    UIWindow::OnUpdate();
    if (!IsStaying()) return;
    // A box that nobody waits with must not stay for ever.
    const bool canCancel =
        m_waits.empty() || (m_waits.back().CancelTime > 0 &&
                            Timer::GetSysTimeSinceStartUp() - m_waits.back().Start > m_waits.back().CancelTime);
    // ShowLatest hides the button again, so it is switched on here frame by frame. With a cancel
    // time of 5 and a start at 100 it appears once the clock is past 105.
    if (canCancel) m_CancelBtn.SetActive(true);
}

void UIWait::OnCancel() {
    Close();
    OnCloseWindow();  // which a box apart from the pop-ups isn't told
}

void UIWait::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    // The list is emptied before the actions run: a second call finds nothing to cancel, and a
    // wait that an action starts goes into the new list.
    for (const Wait& wait : std::exchange(m_waits, {}))
        if (wait.OnCancel) wait.OnCancel();
}

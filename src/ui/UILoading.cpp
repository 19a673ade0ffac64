/*
 * Raises and lowers the loading cover, and runs what its callers want done behind it. Begin stores
 * the deadline and the actions and shows the window; the actions run when the show effect is over,
 * or at once where the cover already stands. From then on OnUpdate polls the condition and watches
 * the deadline. HideLoading fills m_whenGone, which keeps the cover up until the screen is ready,
 * and Leave hides it. GlobalVars::IsLoading is raised in Begin and lowered by the action in
 * m_whenGone.
 */
#include "ui/UILoading.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/PlayerFacts.h"
#include "core/ScreenFlow.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "leveldata/FestivalFacts.h"
#include "ui/LoadingAnim.h"
#include "ui/RankFacts.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

// A time-out has to be longer than this to count; 0.1 or less waits for ever, as does the 0 that
// m_timeOutTime holds for none.
constexpr float ShortestTimeOut = 0.1f;

}  // namespace

UILoading::~UILoading() {
    if (Visible()) GlobalVars::IsLoading = false;
    CoverScreen(false);
}

UILoading& UILoading::Get() {
    return *UIWindowManager::Singleton->GetUIWindow<UILoading>();
}

void UILoading::ShowLoading(Action finishEffectFunc, float timeOutTime, Action callback) {
    Get().Begin(std::move(finishEffectFunc), timeOutTime, std::move(callback));
}

void UILoading::ShowLoadingWaitServer(engine::Callback<LoadingResult()> condition, float timeOutTime,
                                      Action loadingFunc, Action timeOutFunc) {
    UILoading& cover = Get();
    // Set before Begin, which may run the loading action at once. If that action calls
    // HideLoading, the condition is cleared with the rest; set afterwards, it would outlive the
    // hide.
    cover.m_loadingCondition = std::move(condition);
    cover.Begin(std::move(loadingFunc), timeOutTime, std::move(timeOutFunc));
}

void UILoading::CoverScreen(bool isCovered) {
    if (engine::Renderer* renderer = engine::Renderer::Current()) renderer->SetCovered(isCovered);
}

bool UILoading::IsScreenReady(int shownInFrame) {
    const engine::Renderer* renderer = engine::Renderer::Current();
    if (renderer == nullptr || !engine::Texture::ReadsAhead()) return true;
    // For a screen shown in frame 100, frames 100 and 101 answer no, and 102 is the first that can
    // answer yes. Without a renderer, or where textures aren't read ahead, there is nothing to
    // wait for.
    return engine::Time::FrameCount() > shownInFrame + 1 && renderer->IsComplete();
}

void UILoading::Begin(Action finishEffectFunc, float timeOutTime, Action callback) {
    // A hide that still waits for its screen ends here, and its action runs before anything of the
    // new request is stored. That action lowers the loading flag, so the flag is raised again
    // further down.
    if (const Action whenGone = std::exchange(m_whenGone, nullptr)) whenGone();
    m_timeOutCallBack = std::move(callback);
    if (timeOutTime > ShortestTimeOut) {
        m_timeOutTime = Timer::GetSysTimeSinceStartUp() + timeOutTime;
        if (RankFacts::Current().IsCached()) {
            HideTips();
        } else {
            RandChallengeTip();
            ShowTips();
        }
    } else {
        m_timeOutTime = 0;
        // Where both have been built, there is no time to read a tip.
        if (ScreenFlow::Current().HasMap() && ScreenFlow::Current().HasLevel()) {
            HideTips();
        } else {
            RandTip(LoadingTips::Count);
            ShowTips();
        }
    }

    // Last, since a cover that is up already runs the action at once.
    GlobalVars::IsLoading = true;
    // Requests that come while the cover is still appearing are all kept, but the deadline and the
    // time-out callback are those of the latest one.
    if (finishEffectFunc) m_whenCovered.push_back(std::move(finishEffectFunc));
    ShowWindow();
    if (WindowState() == UIWindowStateEnum::Show) RunCoveredActions();
}

void UILoading::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    CoverScreen(true);
    RunCoveredActions();
}

void UILoading::RunCoveredActions() {
    // The list is taken out first, since an action may ask for the cover again and add to it
    // during the loop. An action that fails takes the cover down, but the ones after it still run.
    for (const Action& action : std::exchange(m_whenCovered, {}))
        if (!engine::Guard("behind the loading cover", action)) HideLoading();
}

void UILoading::HideLoading(Action finishEffectFunc) {
    constexpr int LastStageWithNativeAd = 40;
    UILoading& cover = Get();
    // Neither the deadline nor the condition may fire while the cover waits to leave.
    cover.m_timeOutTime = 0;
    cover.m_loadingCondition = nullptr;
    if (PlayerFacts::Current().StageAvailableCount() > LastStageWithNativeAd) GlobalVars::Ads().HideNativeAD();
    // A further call without an action changes nothing, so it can't push out the action that the
    // first call left.
    const bool isOnItsWay = cover.m_whenGone || cover.WindowState() == UIWindowStateEnum::PlayingHideEffect;
    if (isOnItsWay && !finishEffectFunc) return;
    cover.m_whenGone = engine::Free([action = std::move(finishEffectFunc)] {
        // Lowered before the action, which may itself raise the cover again.
        GlobalVars::IsLoading = false;
        if (action) action();
    });
    cover.m_frameShown = engine::Time::FrameCount();
    if (!cover.Visible() || IsScreenReady(cover.m_frameShown)) cover.Leave();
}

void UILoading::Leave() {
    // Both callers make sure that m_whenGone is filled. It is emptied before the hide, so that
    // OnUpdate doesn't leave a second time.
    const Action whenGone = std::exchange(m_whenGone, nullptr);
    // A cover that isn't there has nothing to wait for.
    if (Visible())
        HideWindow(whenGone);
    else
        whenGone();
}

void UILoading::OnCreate() {
    UIWindow::OnCreate();
    m_helpLoading = mUIObject.Find("LoadingHelp");
    m_background = mUIObject.Find("Background");
    FillScreen();
}

void UILoading::FillScreen() {
    constexpr float DesignedSize = 1136;
    const auto width = static_cast<float>(engine::Screen::Width()),
               height = static_cast<float>(engine::Screen::Height());
    // A wide screen never shrinks the window: 2272 across gives 2, 1000 gives 1. An upright one
    // follows its height alone and may shrink it: 852 gives 0.75. The background then makes up for
    // what this factor leaves open.
    const float factor = width > height ? std::max(1.0f, width / DesignedSize) : height / DesignedSize;
    mUIObject.SetLocalScale({factor, factor, 1});
    UIToolkits::CoverScreen(m_background, factor);
}

// A show that cuts a hide short ends that hide first, and with it the loading flag.
void UILoading::OnPreShow() {
    UIWindow::OnPreShow();
    FillScreen();  // a window on the desktop changes its size
    if (const auto picture = m_background ? m_background.Get<engine::Sprite>() : nullptr)
        picture->SetSprite(FestivalFacts::Current().Background());
    GlobalVars::IsLoading = true;
}

void UILoading::OnHide() {
    UIWindow::OnHide();
    CoverScreen(false);
}

void UILoading::OnUpdate() {
    UIWindow::OnUpdate();
    if (m_whenGone && IsScreenReady(m_frameShown)) Leave();
    // The condition comes before the deadline. If it is met in the very frame in which the time
    // runs out, HideLoading has already set the deadline to 0 and no time-out is reported.
    if (WindowState() == UIWindowStateEnum::Show && m_loadingCondition) Poll();
    if (m_timeOutTime > ShortestTimeOut && Timer::GetSysTimeSinceStartUp() > m_timeOutTime) TimeOut();
}

void UILoading::Poll() {
    // A copy is called, because a condition that calls HideLoading clears the member while it is
    // still running.
    const auto condition = m_loadingCondition;
    const LoadingResult result = condition();
    if (result == LoadingResult::Waiting) return;
    HideLoading();
    if (result == LoadingResult::Failed) RunTimeOutAction();
}

void UILoading::TimeOut() {
    if (LoginState::Instance != nullptr) LoginState::Instance->ClosePopUpWindow(true);
    // Also sets the deadline to 0, without which the time-out would come again in the next frame.
    HideLoading();
    UIMessageBox::Show(engine::Localization::Get("ServerTimeOut"), true);
    RunTimeOutAction();
}

void UILoading::RunTimeOutAction() {
    // Emptied before the call, so it runs once at most, and the action may start a new loading
    // with a callback of its own.
    if (const Action action = std::exchange(m_timeOutCallBack, nullptr)) action();
}

void UILoading::ShowTips() {
    // The two captions are switched only where the window has a Chinese one; otherwise "Loading"
    // stays as it is.
    if (const engine::Object chinese = mUIObject.Find("LoadingCH")) {
        const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
        chinese.SetActive(isChinese);
        if (const engine::Object other = mUIObject.Find("Loading")) other.SetActive(!isChinese);
    }
    if (m_helpLoading) m_helpLoading.SetActive(true);
}

void UILoading::HideTips() {
    if (m_helpLoading) m_helpLoading.SetActive(false);
}

void UILoading::RandChallengeTip() {
    constexpr int CountWithChallenge = 11;
    RandTip(CountWithChallenge);
}

void UILoading::RandTip(int count) {
    const engine::Ref<engine::Label> label = mUIObject.Get<engine::Label>("TipText");
    if (!label) return;
    label->SetText(LoadingTips::Random(count));
    label->Owner().SetActive(true);
}

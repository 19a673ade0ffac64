// The loading cover: it hides the screen, with a tip to read, while a level, the map or a feature's screen is prepared.
//
//     UILoading::ShowLoading([] { ScreenFlow::Current().EnterGame(); });
//     …
//     UILoading::HideLoading();
#pragma once

#include "ui/UIWindow.h"

class UILoading : public UIWindow {
public:
    using Action = engine::Call;

    enum class LoadingResult { Waiting, Suc, Failed };

    ~UILoading() override;

    // The first action runs once the screen is covered; where it fails, the cover goes. After the time-out, in seconds,
    // the cover goes, the player is told, and the callback runs; 0 waits for ever.
    static void ShowLoading(Action finishEffectFunc = {}, float timeOutTime = 0, Action callback = {});
    // Asks the condition every frame once the screen is covered. The cover goes when it no longer waits; a failure runs
    // `timeOutFunc`.
    static void ShowLoadingWaitServer(engine::Callback<LoadingResult()> condition, float timeOutTime,
                                      Action loadingFunc, Action timeOutFunc);
    // The action runs when the cover has gone.
    static void HideLoading(Action finishEffectFunc = {});

    // Whether all that was on the screen in the last frame had its picture. What was shown in a given frame may only
    // come in the next one, so the answer is only yes after that.
    static bool IsScreenReady(int shownInFrame = 0);
    // Something that covers the whole screen has come, or goes; meanwhile nobody sees what is missing below it.
    static void CoverScreen(bool isCovered);

    void ShowTips();
    void HideTips();
    // Any tip, those for challenges among them.
    void RandChallengeTip();

    void OnCreate() override;
    void OnPreShow() override;
    void OnHide() override;
    void OnUpdate() override;
    void OnShowEffectPlayOver() override;

private:
    static UILoading& Get();
    void Leave();
    void FillScreen();
    void RandTip(int count);
    void Begin(Action finishEffectFunc, float timeOutTime, Action callback);
    void Poll();
    void TimeOut();
    void RunTimeOutAction();
    void RunCoveredActions();

    engine::Object m_helpLoading, m_background;
    double m_timeOutTime = 0;  // on the application clock; 0 for none
    Action m_timeOutCallBack;
    Action m_whenGone;                  // while the cover is to go, and waits for the screen to be ready
    int m_frameShown = 0;               // in which that screen was there
    std::vector<Action> m_whenCovered;  // of all who have asked for the cover since it began to come
    engine::Callback<LoadingResult()> m_loadingCondition;
};

/*
 * Plays the comic and then leaves it by one of two ways: back to the map if that is the current
 * flow, or through the loading screen into level 1. The skip button, the back key over the map and
 * a pause after the last picture all end in Finish. EnterGame is static and needs no window, so
 * WaitConfigLoading can start the level without the comic.
 */
#include "map/UIComic.h"

#include "core/Attribution.h"
#include "core/BaseApplication.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/ScreenFlow.h"
#include "core/Timer.h"
#include "economy/HeartManager.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "leveldata/StageData.h"
#include "map/VornicHudManager.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/UILoading.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

namespace {

Stored<int> s_isKnown{LogOut::Keeps("TheFirstLogin")};

bool IsOverMap() {
    return GlobalVars::CurAppFlow() == TAppFlow::Map;
}

}  // namespace

void UIComic::OnCreate() {
    UIWindow::OnCreate();
    m_ani = GetChildComponent<engine::ClipPlayer>("ComicBody");
    m_skipLbl = GetChildComponent<engine::Label>("SkipLabel");
    m_box = GetChildComponent<engine::BoxCollider>("BtSkip");
    AddButtonClick("BtSkip", [this] { Finish(); });
}

void UIComic::OnShow() {
    constexpr float Size = 200;
    UIWindow::OnShow();
    GameAudio::PlayMusic(ScreenFlow::Current().MapMusic());  // its own, at once
    m_skipLbl->SetText(Get("UISkip"));
    m_box->Size = {Size, Size, 0};
    // The window can be shown more than once, so the end time, the flag and the size of the button
    // go back to their first state here.
    finishTime = 0;
    m_isLeft = false;
    m_ani->Play();
}

void UIComic::OnUpdate() {
    constexpr float WholeScreen = 2048;
    constexpr double Pause = 2;
    UIWindow::OnUpdate();
    const double now = Timer::GetSysTimeSinceStartUp();
    // The end counts only in the state Show, so a clip that stands still during the entry or exit
    // of the window is not taken for a finished one. A finishTime other than 0 keeps this block
    // from running again.
    if (finishTime == 0 && !m_ani->IsPlaying() && WindowState() == UIWindowStateEnum::Show) {
        m_skipLbl->SetText(Get("UIComicComplete"));
        m_box->Size = {WholeScreen, WholeScreen, 0};
        finishTime = now;
    }
    // This holds again in each later frame until the window is gone; Finish lets the first call
    // through.
    if (finishTime > 0 && now - finishTime > Pause) Finish();
}

void UIComic::OnHideEffectPlayOver() {
    UIWindow::OnHideEffectPlayOver();
    // Over the map the comic's music gives way once the window has gone. On the way into a level,
    // Finish has faded it out already.
    if (IsOverMap()) GameAudio::AutoPlayMusic();
}

bool UIComic::OnBackKey() {
    if (IsOverMap()) Finish();
    return true;
}

void UIComic::Finish() {
    constexpr double FadeTime = 1;
    if (std::exchange(m_isLeft, true)) return;
    if (IsOverMap()) return Close();
    GameAudio::StopMusic(FadeTime);
    // The window is closed and destroyed within the loading screen's callback, and EnterGame comes
    // last because it needs nothing of this object.
    UILoading::ShowLoading(Tied([this] {
        Close();
        UIWindowManager::Singleton->DestroyWindow(this, false);
        EnterGame();
    }));
}

engine::Routine UIComic::WaitConfigLoading() {
    constexpr int WaitingGroup = 99;
    constexpr double Longest = 3, Pause = 0.5;
    const double start = engine::Time::SinceStart();
    const bool isWaiting = GlobalVars::ABTest == WaitingGroup;
    // Looks every half second, for about three seconds at most. Players outside the waiting group
    // skip the loop and go straight to EnterGame.
    while (isWaiting && !GlobalVars::DownloadConfigFinished && engine::Time::SinceStart() - start <= Longest) {
        engine::Log::Info("************** wait configdownloading");
        co_await engine::Seconds(Pause);
    }
    // After a timeout the flag is set as if the settings had come, and the old value tells whether
    // the wait was in vain and is to be logged.
    if (isWaiting && !std::exchange(GlobalVars::DownloadConfigFinished, true)) {
        engine::Log::Info("Waiting DownloadConfig TimeOut!");
        for (const char* event : {"LoginTrack:Wait download config timeout", "Downloading Config Not Finished"})
            GA::LogEvent(event);
    }
    EnterGame();
}

void UIComic::EnterGame() {
    // The mark is stored before the events go out, so a later pass through here does not send them
    // again.
    if (s_isKnown == 0) {
        s_isKnown = 1;
        for (const char* event : {"FirstLogin", "NewPlayer"}) Attribution::Track(event);
    }
    ScreenFlow::Current().EnterLoading();
    // The level must be chosen before Load, which works on the current kind.
    LevelKind::Road().Choose(1);
    LevelKind::Current().Load();
    GlobalVars::InvokeStarterStep(StarterStep::FinishComic);
    HudManager::Current().HideAllItem(false);
    HeartManager::EnterStage();
    if (StatisticsData* statistics = LocalUser::Current.GameStatistics.get())
        statistics->GetStageStatistics().StartPlay();
    BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
    ScreenFlow::Current().EnterGame();
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
}

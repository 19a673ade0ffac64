// The application object: it owns the two states and switches between them, runs the main loop's steps in their fixed
// order, and brings the results of background jobs home. There is one.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "core/AppFlow.h"
#include "core/LogOut.h"
#include "core/StepList.h"
#include "engine/base/DateTime.h"
#include "engine/services/Routine.h"

class State;

class BaseApplication : public engine::Living {
public:
    static inline BaseApplication* BaseSingleton = nullptr;

    // A second one throws.
    BaseApplication();
    virtual ~BaseApplication();

    virtual void Init() {}

    // The current state; null before the first one is entered. Windows are popped up and closed through it.
    State* mCurGameState = nullptr;
    StateEnum CurStateEnum = StateEnum::Login;

    // Switches now. The state that is left is torn down at the start of the next frame.
    void ChangeState(StateEnum state);
    // Switches in the next frame after loading; a later request replaces an earlier one.
    void ChangeStateNextFrame(StateEnum state) { m_changeStateNextFrame = state; }
    // The state's object, made when it is first asked for. Throws where the application has no such state.
    State* CreateState(StateEnum state);

    // One frame, one fixed step. The engine's loop calls them and guards each.
    void Update();
    void FixedUpdate();
    // The phone left the game or came back to it; the program ends. Both keep the play time.
    virtual void OnApplicationPause(bool bPause);
    virtual void OnApplicationQuit();

    // What the rooms add. Windows come after the application step, all frames; the others run once loading is over.
    StepList WindowSteps;
    StepList FrameSteps;
    StepList FixedSteps;      // every fixed step, also while loading
    StepList GameFixedSteps;  // after them, once loading is over

    bool LoadingFinished() const { return m_bLoadingFinished; }

    // Runs the work on a thread of its own, and the completion on the main thread in a later frame, also after the work
    // has failed. Either may be empty. With the build setting EnableAsyncOperation off, both run at once. Like all jobs
    // and routines, it needs no application object.
    static void RunAsync(std::function<void()> threadProc, engine::Call threadEndCb = {});
    // Runs the action on the main thread in a later frame. Call it from the main thread.
    static void RunInMainThread(engine::Call threadEndCb);
    // Runs the completions of the jobs that have ended, the newest first. The frame does it.
    static void RunCompletions();

    // Runs the routine's first part now, and then a part a frame.
    static engine::RunningRoutine StartCoroutine(engine::Routine routine) {
        return engine::Routines::Start(std::move(routine));
    }
    static void StopCoroutine(engine::RunningRoutine& routine) { routine.Stop(); }

    // Play time and login days.
    static inline engine::DateTime LastLoginDay;  // local
    static inline int TotalLoginCount = 0;        // days on which the game was started
    static inline int TodayLoginCount = 0;        // starts on that day
    static inline int ContinuousLoginCount = 0;   // days in a row

    // Counts this start of the game, its return on another day, or that of another player, and calls the hooks below.
    void RefreshAppLoginInfo();
    // The same, but only where another day has begun: a phone keeps the game in memory for days.
    void FollowLoginDay();
    // True once on a device: nobody has played there before.
    static bool BeginFirstRun();
    // In seconds, as it was at the last pause or end.
    static inline const std::string PlayTimeKey = LogOut::Keeps("PlayTime");
    // Reads the play time of earlier runs, from where it goes on.
    void StartPlayTime();
    void StorePlayTime() const;
    // Whole seconds in all runs, and since the start or the last pause.
    float GetPlayTime() const;
    float GetSinglePlayTime() const;

    // Screen, in logical units.
    int Width = 0;
    int Height = 0;
    float Factor3D = 1;  // the scale of particles and 3D objects
    bool IsWideMode = false;
    static float SnapX(float x) { return x; }
    static float SnapY(float y) { return y; }

protected:
    // Makes the object of a state.
    virtual std::unique_ptr<State> DoCreateState(StateEnum state);
    // The application step of a frame, once loading is over.
    virtual void DoUpdate();
    virtual void DoFixedUpdate();

    // A new login day, so many days after the last one; every start; another day in a row, or the first of a new row.
    virtual void OnLoginDayChange(int sapceDays) {}
    virtual void OnTodayLogin() {}
    virtual void OnContinuousLogin(bool interrupt) {}

    bool m_bLoadingFinished = false;

private:
    void CalcWH();

    std::map<StateEnum, std::unique_ptr<State>> m_stageMap;
    State* mOldGameState = nullptr;
    std::optional<StateEnum> m_changeStateNextFrame;
    bool backKeyPress = false;

    double m_startAppTime = 0;         // engine time from which the play time counts
    std::optional<double> m_playTime;  // seconds played before that; none until they have been read
};

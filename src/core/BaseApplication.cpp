/*
 * Drives a frame of the game, switches states, completes background jobs, and counts play time and
 * login days. Update tears down the state that was left, updates the current one, and lets
 * DoUpdate carry out a requested switch and run timers and frame steps; window steps, the back key
 * and completions follow. Waiting completions sit in one list for the whole program, and the login
 * counts are static members that RefreshAppLoginInfo reads from DB and writes back.
 */
#include "core/BaseApplication.h"

#include <cmath>
#include <vector>

#include "core/BaseManager.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "core/PlayerDay.h"
#include "core/State.h"
#include "core/Stored.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "engine/app/Input.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/services/Jobs.h"
#include "engine/services/Resources.h"

namespace {

// A completion that waits for its job, or for the next frame.
struct ThreadBind {
    engine::Call callback;
    // Shared with the job's end call, so the flag outlives an entry that is moved within the list
    // or cleared before the job ends.
    std::shared_ptr<bool> isEnd;
};

std::vector<ThreadBind> s_threadBinds;

const std::string LastDay = LogOut::KeepsForPlayer("LastLoginDate"),
                  LastDayOfYear = LogOut::KeepsForPlayer("LastLoginDay"),
                  TotalDays = LogOut::KeepsForPlayer("TotalLoginCount"),
                  StartsToday = LogOut::KeepsForPlayer("TodayLoginCount"),
                  DaysInARow = LogOut::KeepsForPlayer("ContinuousLoginCount");

// Today for a new player. An older version of the game keeps only the day of the year, which can't tell a year away.
// Where it isn't the date's, that version has counted last.
engine::DateTime ReadLastDay(engine::DateTime today) {
    constexpr int DaysOfYear = 365;
    const Stored<engine::DateTime> last(LastDay, today);
    // Without a stored number the date's own day is the default, so the two agree and the date
    // holds.
    const int number = DB::GetInt(LastDayOfYear, last->DayOfYear());
    if (last->DayOfYear() == number) return last;
    // On day 5 with 360 stored, (5 - 360 + 365) % 365 = 10, so the last day was ten days ago.
    return today.AddDays(-((today.DayOfYear() - number + DaysOfYear) % DaysOfYear));
}

}  // namespace

BaseApplication::BaseApplication() {
    if (BaseSingleton != nullptr) throw engine::Error("there is an application already");
    BaseSingleton = this;
    CalcWH();
}

BaseApplication::~BaseApplication() {
    Timer::Reset();
    // Completions that still wait are dropped without being called.
    s_threadBinds.clear();
    BaseSingleton = nullptr;
}

void BaseApplication::CalcWH() {
    constexpr float FullHeight = 1136;
    Width = engine::Screen::Width();
    Height = engine::Screen::Height();
    IsWideMode = engine::Screen::IsWide();
    // A height of 568 gives 2, one of 2272 gives 0.5.
    Factor3D = FullHeight / static_cast<float>(Height);
    engine::Log::Info("Width = " + std::to_string(Width) + "Height = " + std::to_string(Height) +
                      "Factor = " + TypeExtend::ToString(Factor3D));
}

void BaseApplication::ChangeState(StateEnum state) {
    // Comes first, so that a state the application doesn't have throws before either state pointer
    // changes.
    State* const next = CreateState(state);
    // The old state is only noted here, so the new one's InitState runs before the old one's
    // DeInitState.
    if (mCurGameState != nullptr) mOldGameState = mCurGameState;
    mCurGameState = next;
    mCurGameState->InitState();
}

State* BaseApplication::CreateState(StateEnum state) {
    // The reference stays valid while OnCreate makes other states, since a map doesn't move its
    // entries. A creation that failed leaves null here and is tried again at the next request.
    std::unique_ptr<State>& cached = m_stageMap[state];
    if (cached == nullptr) {
        cached = DoCreateState(state);
        if (cached == nullptr) throw engine::Error("the application has no such state");
        CurStateEnum = state;
        cached->OnCreate();
    }
    // Set again, because OnCreate may have asked for another state, and a cached state skips the
    // block above.
    CurStateEnum = state;
    return cached.get();
}

std::unique_ptr<State> BaseApplication::DoCreateState(StateEnum state) {
    return nullptr;
}

void BaseApplication::Update() {
    BaseManager::ReleaseReplaced();
    // The pointer is emptied first, so a DeInitState that throws isn't called again in the next
    // frame.
    if (State* left = std::exchange(mOldGameState, nullptr)) {
        left->DeInitState();
        engine::Resources::ReleaseUnused();
    }
    if (mCurGameState != nullptr) mCurGameState->Update();
    DoUpdate();
    WindowSteps.Run();

    if (engine::Input::WentDown(engine::Input::Key::Back)) backKeyPress = true;
    // A release counts only after a press that was seen here; both may fall in the same frame.
    if (backKeyPress && engine::Input::CameUp(engine::Input::Key::Back)) {
        backKeyPress = false;
        if (mCurGameState != nullptr) mCurGameState->OnBackKey();
    }
    RunCompletions();
}

void BaseApplication::DoUpdate() {
    // The request is emptied before the switch, so one that the new state's InitState makes is
    // kept for the next frame.
    if (const auto requested = std::exchange(m_changeStateNextFrame, std::nullopt)) ChangeState(*requested);
    Timer::Advance(engine::Time::FrameTime());
    Timer::Update();
    FrameSteps.Run();
}

void BaseApplication::FixedUpdate() {
    if (mCurGameState != nullptr) mCurGameState->FixedUpdate();
    DoFixedUpdate();
}

void BaseApplication::DoFixedUpdate() {
    FixedSteps.Run();
    if (m_bLoadingFinished) GameFixedSteps.Run();
}

void BaseApplication::RunAsync(std::function<void()> threadProc, engine::Call threadEndCb) {
    if (!GameEnviroment::Instance().EnableAsyncOperation) {
        // Each part has its own guard, so the completion runs even when the work has thrown.
        if (threadProc) engine::Guard("job", threadProc);
        if (threadEndCb) engine::Guard("completion of a job", threadEndCb);
        return;
    }
    const auto isEnd = std::make_shared<bool>(false);
    engine::Jobs::Run(std::move(threadProc), engine::Free([isEnd] { *isEnd = true; }));
    s_threadBinds.push_back({std::move(threadEndCb), isEnd});
}

void BaseApplication::RunInMainThread(engine::Call threadEndCb) {
    RunAsync({}, std::move(threadEndCb));
}

void BaseApplication::RunCompletions() {
    // From the end, so that what a completion adds waits for the next frame.
    for (size_t i = s_threadBinds.size(); i-- > 0;) {
        if (!*s_threadBinds[i].isEnd) continue;
        // Taken out and erased before it runs, since the callback may add entries and make the
        // vector move its contents.
        const engine::Call callback = std::move(s_threadBinds[i].callback);
        s_threadBinds.erase(s_threadBinds.begin() + static_cast<std::ptrdiff_t>(i));
        if (callback) engine::Guard("completion of a job", callback);
    }
}

void BaseApplication::OnApplicationPause(bool bPause) {
    engine::Log::Info(std::string("App Paused = ") + (bPause ? "True" : "False"));
    if (bPause) return StorePlayTime();
    // Reads the stored seconds again and takes a new start time, which keeps the time spent in the
    // pause out of the count.
    StartPlayTime();
    FollowLoginDay();
}

void BaseApplication::OnApplicationQuit() {
    StorePlayTime();
}

void BaseApplication::StorePlayTime() const {
    // A program that ends while it still loads must not forget the time of earlier runs.
    if (m_playTime) DB::SetFloat(PlayTimeKey, GetPlayTime());
}

bool BaseApplication::BeginFirstRun() {
    if (DB::HasKey(PlayTimeKey)) return false;
    DB::SetFloat(PlayTimeKey, 0);
    return true;
}

void BaseApplication::StartPlayTime() {
    m_playTime = DB::GetFloat(PlayTimeKey);
    m_startAppTime = engine::Time::SinceStart();
}

float BaseApplication::GetPlayTime() const {
    // With 100 seconds stored, a start at 5 and the clock at 12.7, this gives 107.
    return static_cast<float>(std::floor(m_playTime.value_or(0) + engine::Time::SinceStart() - m_startAppTime));
}

float BaseApplication::GetSinglePlayTime() const {
    const double seconds = engine::Time::SinceStart() - m_startAppTime;
    engine::Log::Info(TypeExtend::ToString(static_cast<float>(seconds)) + "秒!");
    return static_cast<float>(std::floor(seconds));
}

void BaseApplication::FollowLoginDay() {
    if (LoadingFinished() && PlayerDay::IsLater(engine::Time::Now().Date(), LastLoginDay)) RefreshAppLoginInfo();
}

void BaseApplication::RefreshAppLoginInfo() {
    const engine::DateTime today = engine::Time::Now().Date();
    // A new player's last day reads as today, so the block below doesn't count it. Total and row
    // therefore begin at 1, while the starts begin at 0 and are raised to 1 below.
    for (const auto& [key, value] : {std::pair(TotalDays, 1), {StartsToday, 0}, {DaysInARow, 1}})
        if (!DB::HasKey(key)) DB::SetInt(key, value);
    LastLoginDay = ReadLastDay(today);
    TotalLoginCount = DB::GetInt(TotalDays);
    TodayLoginCount = DB::GetInt(StartsToday) + 1;
    ContinuousLoginCount = DB::GetInt(DaysInARow);

    if (PlayerDay::IsLater(today, LastLoginDay)) {
        const int days = (today - LastLoginDay).Days();
        // After one day a row of 4 becomes 5; after three days it starts again at 1.
        const bool isInterrupted = days != 1;
        ContinuousLoginCount = isInterrupted ? 1 : ContinuousLoginCount + 1;
        DB::SetInt(DaysInARow, ContinuousLoginCount);
        // This hook still sees the previous LastLoginDay and TotalLoginCount; OnLoginDayChange
        // sees the new ones.
        OnContinuousLogin(isInterrupted);
        LastLoginDay = today;
        DB::SetInt(TotalDays, ++TotalLoginCount);
        TodayLoginCount = 1;
        OnLoginDayChange(days);
    }
    // The date and the day of the year are written together, so that ReadLastDay finds them in
    // agreement next time.
    DB::SetLong(LastDay, LastLoginDay.Ticks);
    DB::SetInt(LastDayOfYear, LastLoginDay.DayOfYear());
    DB::SetInt(StartsToday, TodayLoginCount);
    OnTodayLogin();
}

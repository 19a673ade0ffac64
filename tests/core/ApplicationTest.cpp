/*
 * Drives the application core without a real game: windows, states, frames, background jobs, login
 * days, play time, timers and managers. The test doubles append short marks to the shared text
 * s_log, and TakeLog hands that text over and empties it, so an expectation covers both what was
 * called and in which order. Tests on the fixture own one application and move it by hand with
 * Frame; the others work on a State, Timer or BaseManager directly. Clock, log sink and settings
 * are global, so a test that replaces them puts them back before its locals go.
 */
#include <gtest/gtest.h>

#include "core/BaseApplication.h"
#include "core/BaseManager.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/PlayerDay.h"
#include "core/State.h"
#include "core/Timer.h"
#include "engine/app/Input.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Jobs.h"

namespace {

// What happened, as one text.
std::string s_log;

// Reading also empties the log, so each expectation sees just the marks made since the last call.
// Call it after a setup whose marks don't matter.
std::string TakeLog() {
    return std::exchange(s_log, "");
}

class TestWindow : public ModalWindow {
public:
    explicit TestWindow(std::string name) : m_name(std::move(name)) {}
    void ShowWindow() override { s_log += m_name + "+ "; }
    void HideWindow(bool bShowEffect) override { s_log += m_name + (bShowEffect ? "- " : "-- "); }
    // Keeps the callback instead of running it. The test calls OnHidden itself and so decides when
    // the hiding effect is over.
    void HideWindow(engine::Call onHidden) override {
        HideWindow(true);
        OnHidden = std::move(onHidden);
    }
    void OnCloseWindow() override { s_log += m_name + "x "; }
    bool Visible() const override { return true; }
    const std::string& TemplateName() const override { return m_name; }

    engine::Call OnHidden;

private:
    std::string m_name;
};

class TestState : public State {
public:
    explicit TestState(std::string name) : m_name(std::move(name)) {}
    void OnCreate() override { s_log += m_name + ".create "; }
    void OnBackKey() override { s_log += "back "; }

protected:
    void DoInitState() override { s_log += m_name + ".init "; }
    void DoDeInitState() override { s_log += m_name + ".deinit "; }

private:
    std::string m_name;
};

class TestApplication : public BaseApplication {
public:
    // Stands in for the end of loading. Until then a return from a pause counts no login day.
    void FinishLoading() { m_bLoadingFinished = true; }

protected:
    void OnLoginDayChange(int days) override { s_log += "+" + std::to_string(days) + " "; }
    void OnTodayLogin() override { s_log += std::to_string(TodayLoginCount) + ". start "; }
    // An interrupted streak logs "again", a continued one "days". On a new day this mark comes
    // before those of OnLoginDayChange and OnTodayLogin, as in "2 days +1 1. start ".
    void OnContinuousLogin(bool interrupt) override {
        s_log += std::to_string(ContinuousLoginCount) + (interrupt ? " again " : " days ");
    }
    // Every state but Game is called "map", so StateEnum::Login shows up in the log as "map".
    std::unique_ptr<State> DoCreateState(StateEnum state) override {
        return std::make_unique<TestState>(state == StateEnum::Game ? "game" : "map");
    }
};

class ApplicationTest : public testing::Test {
protected:
    void SetUp() override {
        Timer::Reset();
        TakeLog();
    }
    // Lets running jobs end and gives their completions one frame while m_application still
    // exists, so that they don't run in the next test. Marks made here are dropped by the next
    // SetUp.
    void TearDown() override {
        engine::Input::Reset();
        engine::Jobs::Wait(1);
        Frame();
    }
    // One frame in the order the application needs: time moves, posted keys take effect, finished
    // jobs are handed over, and then Update reacts to all of it.
    void Frame(double seconds = 0.02) {
        engine::Time::Advance(seconds);
        engine::Input::Update();
        engine::Jobs::Pump();
        m_application.Update();
    }

    TestApplication m_application;
};

}  // namespace

TEST(State, SubWindowsCloseBackInReverseOrder) {
    TestWindow a("A"), b("B"), c("C");
    TestState state("s");
    state.PopUpWindow(&a);
    state.PopUpSubWindow(&b);
    state.PopUpSubWindow(&c);
    // A covered window is hidden with its effect but not told that it closes: there is an "A- "
    // and no "Ax ".
    EXPECT_EQ(TakeLog(), "A+ A- B+ B- C+ ");
    EXPECT_EQ(state.SubWindowCount(), 2);
    EXPECT_TRUE(state.ClosePopUpWindow(true));
    EXPECT_EQ(TakeLog(), "C- Cx B+ ");
    // The argument decides whether OnCloseWindow is called, not whether the effect is shown: the
    // log below has "B- " without "Bx ", and A comes back all the same.
    EXPECT_TRUE(state.ClosePopUpWindow(false));
    EXPECT_TRUE(state.ClosePopUpWindow(true));
    EXPECT_EQ(TakeLog(), "B- A+ A- Ax ");
    EXPECT_FALSE(state.ClosePopUpWindow(true));

    // A plain pop-up replaces the one before it.
    state.PopUpWindow(&a);
    state.PopUpWindow(&b);
    // Popping up the window that is already on top changes nothing, so the log holds a single "B+
    // ".
    state.PopUpWindow(&b);
    state.ClosePopUpWindow(true);
    EXPECT_EQ(TakeLog(), "A+ A- B+ B- Bx ");
    EXPECT_EQ(state.GetPopUpWindow(), nullptr);
}

TEST(State, CoveredWindowsSurviveAStateChangeButNotTheirOwnEnd) {
    TestWindow a("A"), c("C");
    auto b = std::make_unique<TestWindow>("B");
    TestState state("s");
    state.PopUpWindow(&a);
    state.PopUpSubWindow(b.get());
    state.PopUpSubWindow(&c);
    TakeLog();
    state.DeInitState();
    // Leaving the state hides the top window at once, without effect or OnCloseWindow. A and B
    // stay remembered as covered.
    EXPECT_EQ(TakeLog(), "C-- s.deinit ");
    EXPECT_EQ(state.SubWindowCount(), 2);
    // A destroyed window drops out of the covered ones by itself. Closing C below therefore goes
    // straight to A and never touches the dead B.
    b.reset();
    EXPECT_EQ(state.SubWindowCount(), 1);
    state.PopUpWindow(&c);
    state.ClosePopUpWindow(true);
    EXPECT_EQ(TakeLog(), "C+ C- Cx A+ ");
}

TEST(State, CloseAllForgetsWhatIsCovered) {
    TestWindow a("A"), b("B");
    TestState state("s");
    state.PopUpWindow(&a);
    state.PopUpSubWindow(&b);
    TakeLog();
    state.CloseAllPopUpWindow();
    EXPECT_EQ(TakeLog(), "B- ");
    // CloseAllPopUpWindow hides through the overload with a callback, so OnCloseWindow waits until
    // hiding has ended. A was covered and already hidden; it is neither shown again nor told.
    b.OnHidden();
    EXPECT_EQ(TakeLog(), "Bx ");
    EXPECT_FALSE(state.ClosePopUpWindow(true));
}

TEST_F(ApplicationTest, SwitchesStatesInTheNextFrameAndTearsDownInTheOneAfter) {
    // The fixture's application already exists, and a second one beside it is refused.
    EXPECT_THROW(TestApplication(), engine::Error);
    m_application.FinishLoading();
    m_application.ChangeState(StateEnum::Login);
    EXPECT_EQ(TakeLog(), "map.create map.init ");
    m_application.ChangeStateNextFrame(StateEnum::Login);
    // The later request replaces the one for Login, so the next frame creates only the game state.
    m_application.ChangeStateNextFrame(StateEnum::Game);
    EXPECT_EQ(TakeLog(), "");
    Frame();
    EXPECT_EQ(TakeLog(), "game.create game.init ");
    EXPECT_EQ(m_application.CurStateEnum, StateEnum::Game);
    // The old state is torn down one frame after the new one has started, so for that time both
    // exist.
    Frame();
    EXPECT_EQ(TakeLog(), "map.deinit ");
    // The map state is kept after its deinit and used again: it logs "map.init " but no second
    // "map.create ".
    m_application.ChangeState(StateEnum::Login);
    Frame();
    EXPECT_EQ(TakeLog(), "map.init game.deinit ");
}

TEST_F(ApplicationTest, TheBackKeyCountsOnceWhenItComesUp) {
    using engine::Input::Key;
    m_application.ChangeState(StateEnum::Login);
    TakeLog();
    engine::Input::PostKey(Key::Back, true);
    Frame();
    Frame();
    EXPECT_EQ(TakeLog(), "");
    engine::Input::PostKey(Key::Back, false);
    Frame();
    Frame();
    EXPECT_EQ(TakeLog(), "back ");
    // Press and release both arrive before the next frame. The key must still count, though no
    // frame ever saw it held down.
    engine::Input::PostKey(Key::Back, true);
    engine::Input::PostKey(Key::Back, false);
    Frame();
    EXPECT_EQ(TakeLog(), "back ");
}

TEST_F(ApplicationTest, JobsComeHomeNewestFirstAlsoAfterAFailure) {
    std::vector<std::string> errors;
    engine::Log::SetSink([&](engine::Log::Level, std::string_view message) { errors.emplace_back(message); });
    // The completion runs even when the work throws; "first " below proves it.
    BaseApplication::RunAsync([] { throw engine::Error("broken work"); }, [] { s_log += "first "; });
    BaseApplication::RunAsync([] {},
                              [] {
                                  s_log += "second ";
                                  // Queued while completions are being run, so it waits for the
                                  // next frame instead of joining the current one.
                                  BaseApplication::RunInMainThread([] { s_log += "later "; });
                                  throw engine::Error("broken completion");
                              });
    // Waiting only ends the work. The completions need a frame, hence the empty log after it.
    ASSERT_TRUE(engine::Jobs::Wait(5));
    EXPECT_EQ(TakeLog(), "");
    Frame();
    EXPECT_EQ(TakeLog(), "second first ");
    Frame();
    EXPECT_EQ(TakeLog(), "later ");
    engine::Log::SetSink({});
    // One message for the broken work and one for the broken completion. The latter ran first and
    // did not keep "first " from running.
    EXPECT_EQ(errors.size(), 2u);

    // With asynchronous work switched off, RunAsync does the work and its completion before it
    // returns, with no frame needed.
    GameEnviroment::Instance().EnableAsyncOperation = false;
    BaseApplication::RunAsync([] { s_log += "work "; }, [] { s_log += "end "; });
    GameEnviroment::Instance().EnableAsyncOperation = true;
    EXPECT_EQ(TakeLog(), "work end ");
}

TEST_F(ApplicationTest, CountsLoginDays) {
    engine::DateTime now = engine::DateTime::From(2028, 12, 30, 10);
    // The clock reads the local variable now by reference, so changing now moves the date. The
    // source has to be reset before the test returns.
    engine::Time::SetSource({[&] { return now; }, [] { return engine::TimeSpan(); }, {}});
    DB::DeleteAll();
    const auto startOn = [&](int daysLater) {
        now = now.AddDays(daysLater);
        m_application.RefreshAppLoginInfo();
        return TakeLog();
    };
    EXPECT_EQ(startOn(0), "1. start ");
    EXPECT_EQ(startOn(0), "2. start ");
    EXPECT_EQ(startOn(1), "2 days +1 1. start ");
    // The starts so far fall on 30 and 31 December 2028 and 1 January 2029, so the streak must run
    // on over the end of the year.
    EXPECT_EQ(startOn(1), "3 days +1 1. start ");
    EXPECT_EQ(startOn(4), "1 again +4 1. start ");
    // From 5 January 2029 to 5 January 2030: the day of the year is the same, yet it is a new day
    // and breaks the streak.
    EXPECT_EQ(startOn(365), "1 again +365 1. start ");
    // Counts days, not starts: six starts on five different dates.
    EXPECT_EQ(BaseApplication::TotalLoginCount, 5);

    // A phone keeps the game in memory: coming back on another day counts like a start.
    const auto returnAfter = [&](int days) {
        m_application.OnApplicationPause(true);
        now = now.AddDays(days);
        m_application.OnApplicationPause(false);
        return TakeLog();
    };
    EXPECT_EQ(returnAfter(1), "") << "the game still loads";
    m_application.FinishLoading();
    // The day that passed during loading is not lost. No time passes here, but the last counted
    // date is still 5 January and today is the 6th.
    EXPECT_EQ(returnAfter(0), "2 days +1 1. start ");
    EXPECT_EQ(returnAfter(0), "");
    EXPECT_EQ(returnAfter(1), "3 days +1 1. start ");

    // An older version has stored yesterday so.
    DB::DeleteKey("LastLoginDate");
    DB::SetInt("LastLoginDay", now.DayOfYear());
    EXPECT_EQ(startOn(1), "4 days +1 1. start ");
    // And he went back to it for three days.
    DB::SetInt("LastLoginDay", now.AddDays(3).DayOfYear());
    // The stored day is 11 January, the very day of this start, so it only raises today's count
    // from 1 to 2. The streak stays at 4 and reaches 5 a day later.
    EXPECT_EQ(startOn(3), "2. start ");
    EXPECT_EQ(startOn(1), "5 days +1 1. start ");
    engine::Time::SetSource({});
}

// Between the first and the last place on earth to see a new day lie 26 hours, and at times two dates.
TEST_F(ApplicationTest, AFlightBeginsNoDayTwice) {
    engine::TimeSpan zone;
    const engine::DateTime now = engine::DateTime::From(2026, 6, 10, 11);
    engine::Time::SetSource({[&] { return now; }, [&] { return zone; }, {}});
    DB::DeleteAll();
    Stored<engine::DateTime> day{"TestDay"};
    int days = 0;
    // Added to 11:00 on 10 June, -12 hours gives 23:00 on the 9th and +14 gives 01:00 on the 11th.
    // Those two begin a day. Going back to the 9th, or to the 10th at the end, begins none, since
    // a later date has been seen.
    for (const int hours : {-12, 14, -12, 14, 0}) {
        zone = engine::TimeSpan::FromHours(hours);
        days += PlayerDay::Begins(day) ? 1 : 0;
        m_application.RefreshAppLoginInfo();
    }
    EXPECT_EQ(days, 2);
    EXPECT_EQ(BaseApplication::TotalLoginCount, 2);
    engine::Time::SetSource({});
}

TEST_F(ApplicationTest, PausesDontCountAsPlayTime) {
    DB::SetFloat("PlayTime", 100);
    const auto pass = [](int seconds) {
        for (int i = 0; i < seconds * 10; ++i) engine::Time::Advance(0.1);
        // A hundred steps of 0.1 need not add up to exactly 10. The extra 0.05 lifts the clock
        // clear of the whole second, so that rounding cannot lose one.
        engine::Time::Advance(0.05);
    };
    m_application.OnApplicationQuit();  // while the game still loads
    m_application.StartPlayTime();
    pass(10);
    m_application.OnApplicationPause(true);
    pass(50);
    m_application.OnApplicationPause(false);
    pass(5);
    m_application.OnApplicationQuit();
    // 100 stored before, plus 10 and 5 seconds of play. The 50 paused seconds and the fractions
    // are left out, and quitting before StartPlayTime added nothing.
    EXPECT_EQ(DB::GetFloat("PlayTime"), 115);
}

TEST(Timer, OneDueCallRunsAFrameAndABrokenOneIsNotMetAgain) {
    Timer::Reset();
    TakeLog();
    engine::Log::SetSink([](engine::Log::Level, std::string_view) {});
    EXPECT_DOUBLE_EQ(Timer::GetSysTimeSinceStartUp(), 0.2);
    bool isOpen = false;
    // A delay of 0 runs within AddDelayFunc, before any frame.
    Timer::AddDelayFunc(0, [] { s_log += "now "; });
    Timer::AddDelayFunc(engine::Free([&] { return isOpen; }), [] { s_log += "open "; });
    Timer::AddDelayFunc(0.1, [] { throw engine::Error("broken call"); });
    Timer::AddDelayFunc(0.1, [] { s_log += "second "; });
    EXPECT_EQ(TakeLog(), "now ");
    const auto frame = [] {
        Timer::Advance(0.06);
        Timer::Update();
        return TakeLog();
    };
    EXPECT_EQ(frame(), "");
    EXPECT_EQ(frame(), "");
    // After two frames 0.12 seconds have passed and both calls of 0.1 are due. The broken one was
    // added first and used up the second frame; it is gone, so this frame reaches the next one.
    EXPECT_EQ(frame(), "second ");
    EXPECT_EQ(frame(), "");
    isOpen = true;
    // A call with a condition waits without holding up the timed ones, and runs once when the
    // condition becomes true.
    EXPECT_EQ(frame(), "open ");
    EXPECT_EQ(frame(), "");
    engine::Log::SetSink({});

    Timer watch;
    EXPECT_EQ(watch.GetState(), TimerEnum::EStop);
    watch.Play();
    Timer::Advance(1.5);
    EXPECT_EQ(watch.GetState(), TimerEnum::ERunning);
    EXPECT_NEAR(watch.GetTime(), 1500, 1);  // cut to whole milliseconds
}

namespace {

class TestManager : public Manager<TestManager> {
public:
    TestManager() : Number(++s_made) {}
    ~TestManager() override { s_log += std::to_string(Number) + ".end "; }
    // The base Reload puts a new manager into Instance, but this object must live on until
    // ReleaseReplaced, or reading Number here would touch freed memory.
    void Reload() override {
        Manager::Reload();
        s_log += std::to_string(Number) + ".reloaded ";  // still alive
    }

    int Number;
    static inline int s_made = 0;
};

}  // namespace

TEST(BaseManager, ReloadReplacesAManagerThatIsStillRunning) {
    TakeLog();
    BaseManager::Create<TestManager>();
    BaseManager::ReloadAll();
    EXPECT_EQ(TakeLog(), "1.reloaded ");
    EXPECT_EQ(TestManager::Instance->Number, 2);
    BaseManager::ReleaseReplaced();
    EXPECT_EQ(TakeLog(), "1.end ");
    EXPECT_EQ(TestManager::Instance->Number, 2);
    BaseManager::ReloadAll();
    // A replaced manager that still waits for its release is not counted.
    EXPECT_EQ(BaseManager::Count(), 1);
    BaseManager::DestroyAll();
    EXPECT_EQ(TestManager::Instance, nullptr);
}

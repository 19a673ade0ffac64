/*
 * Drives the main loop by hand with chosen frame lengths and checks which steps run, in what order
 * and how often. The steps added through Note append their letters to m_seen, so comparing one
 * string shows the whole course of a frame. The loop's state is static, so the fixture resets it
 * before and after each test.
 */
#include <gtest/gtest.h>

#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace engine {

using Stage = MainLoop::Stage;

class MainLoopTest : public testing::Test {
protected:
    void SetUp() override {
        MainLoop::Reset();
        Input::Reset();
        Time::Reset();
        Log::SetSink([](Log::Level, std::string_view) {});
    }
    void TearDown() override {
        // The steps hold a pointer to this fixture, so they must be removed before it is
        // destroyed.
        SetUp();
        Log::SetSink({});
    }
    void Note(Stage stage, int order, std::string letter) {
        MainLoop::Add(stage, order, letter, [this, letter] { m_seen += letter; });
    }
    std::string m_seen;
};

TEST_F(MainLoopTest, RunsTheStagesInOrderAndStepsByTheirOrder) {
    Note(Stage::EndOfFrame, 0, "e");
    Note(Stage::Draw, 0, "d");
    Note(Stage::Tweens, 0, "t");
    Note(Stage::Routines, 0, "r");
    Note(Stage::FrameStep, 5, "2");
    Note(Stage::FrameStep, 1, "1");
    Note(Stage::FixedStep, 0, "x");
    Note(Stage::Events, 0, "i");
    // 0.04 seconds hold two fixed steps of 0.02, hence the two x.
    MainLoop::RunFrame(0.04);
    EXPECT_EQ(m_seen, "ixx12rtde");
}

TEST_F(MainLoopTest, AFailingStepEndsAlone) {
    MainLoop::Add(Stage::FrameStep, 0, "broken", [] { throw Error("broken"); });
    Note(Stage::FrameStep, 1, "a");
    MainLoop::RunFrame(0.01);
    MainLoop::RunFrame(0.01);
    EXPECT_EQ(m_seen, "aa");
}

TEST_F(MainLoopTest, FixedStepsFollowTheTimeAndDropWhatIsTooMuch) {
    Note(Stage::FixedStep, 0, "x");
    for (int i = 0; i < 600; ++i) MainLoop::RunFrame(1.0 / 60);
    EXPECT_NEAR(static_cast<int>(m_seen.size()), 500, 1);
    m_seen.clear();
    // Of the 150 fixed steps in 3 seconds five run and the rest are dropped. The clock, too, moves
    // by only 5 * 0.02 = 0.1.
    MainLoop::RunFrame(3);
    EXPECT_EQ(m_seen, "xxxxx");
    EXPECT_NEAR(Time::SinceStart(), 10.1, 1e-6);
}

TEST_F(MainLoopTest, StepsCanComeAndGoWhileTheyRun) {
    int second = 0;
    MainLoop::Add(Stage::FrameStep, 0, "first", [&] {
        // Captured by reference, as the number is known only after this step is added. The second
        // frame removes it again, which must do no harm.
        MainLoop::Remove(second);
        // A step added during a frame first runs in the next one; otherwise m_seen would end as
        // 1new1new.
        if (m_seen.empty()) Note(Stage::FrameStep, 0, "new");
        m_seen += "1";
    });
    second = MainLoop::Add(Stage::FrameStep, 1, "second", [&] { m_seen += "2"; });
    MainLoop::RunFrame(0.01);
    MainLoop::RunFrame(0.01);
    EXPECT_EQ(m_seen, "11new");
}

TEST_F(MainLoopTest, PauseAndQuitRunOnce) {
    Note(Stage::Pause, 0, "p");
    Note(Stage::Resume, 0, "r");
    Note(Stage::Quit, 0, "q");
    MainLoop::SetPaused(false);
    MainLoop::SetPaused(true);
    MainLoop::SetPaused(true);
    MainLoop::SetPaused(false);
    MainLoop::RunQuit();
    MainLoop::RunQuit();
    EXPECT_EQ(m_seen, "prq");
}

}  // namespace engine

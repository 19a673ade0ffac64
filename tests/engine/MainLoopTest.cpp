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
    MainLoop::RunFrame(3);
    EXPECT_EQ(m_seen, "xxxxx");
    EXPECT_NEAR(Time::SinceStart(), 10.1, 1e-6);
}

TEST_F(MainLoopTest, StepsCanComeAndGoWhileTheyRun) {
    int second = 0;
    MainLoop::Add(Stage::FrameStep, 0, "first", [&] {
        MainLoop::Remove(second);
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

class InputTest : public MainLoopTest {
protected:
    void SetUp() override {
        MainLoopTest::SetUp();
        auto& gestures = Input::Gestures();
        const std::pair<Event<const Input::Gesture&>*, const char*> names[] = {
            {&gestures.TouchStart, "start "}, {&gestures.Drag, "drag "},   {&gestures.TouchUp, "up "},
            {&gestures.SimpleTap, "tap "},    {&gestures.Swipe, "swipe "}, {&gestures.SwipeStart, "swipestart "},
            {&gestures.SwipeEnd, "swipeend "}};
        for (const auto& [event, name] : names)
            event->Add([this, name](const Input::Gesture& gesture) {
                m_seen += name;
                m_onUi = gesture.StartedOnUi;
            });
    }
    bool m_onUi = false;
};

TEST_F(InputTest, ATapWithinOneFrameIsSeen) {
    Input::PostTouch(0, {100, 100}, true);
    Input::PostTouch(0, {100, 100}, false);
    Input::Update();
    EXPECT_EQ(m_seen, "start up tap ");
}

TEST_F(InputTest, TenUnitsMakeASwipeThatIsNoTap) {
    Input::PostTouch(0, {100, 100}, true);
    Input::Update();
    Input::PostTouch(0, {109, 100}, true);
    Input::Update();
    EXPECT_EQ(m_seen, "start drag ");
    m_seen.clear();
    Input::PostTouch(0, {100, 111}, true);
    Input::Update();
    Input::Update();  // the finger rests
    Input::PostTouch(0, {100, 100}, false);
    Input::Update();
    EXPECT_EQ(m_seen, "drag swipestart swipe drag swipe drag swipe up swipeend ");
    EXPECT_FALSE(Input::GestureInProgress());
}

TEST_F(InputTest, TheUserInterfaceTakesTouchesFirst) {
    std::string ui;
    Input::SetUiTouch({[](int, Vector2 position) { return position.x < 50; },
                       [&](int, Vector2, bool) { ui += "move "; },
                       [&](int, Vector2, bool swiped) { ui += swiped ? "swiped" : "released"; },
                       {}});
    Input::PostTouch(0, {40, 100}, true);
    Input::PostTouch(0, {90, 100}, false);
    Input::Update();
    EXPECT_EQ(ui, "move swiped");
    EXPECT_TRUE(m_onUi);
    ui.clear();
    Input::PostTouch(0, {90, 100}, true);
    Input::PostTouch(0, {90, 100}, false);
    Input::Update();
    EXPECT_EQ(ui, "");
    EXPECT_FALSE(m_onUi);
}

TEST_F(InputTest, KeysAreSeenForOneFrameAndRepeatsAreNot) {
    Input::PostKey(Input::Key::Back, true);
    Input::PostKey(Input::Key::Back, false);
    Input::Update();
    EXPECT_TRUE(Input::WentDown(Input::Key::Back));
    EXPECT_TRUE(Input::CameUp(Input::Key::Back));
    Input::PostKey(Input::Key::Back, true);
    Input::Update();
    Input::PostKey(Input::Key::Back, true);
    Input::Update();
    EXPECT_FALSE(Input::WentDown(Input::Key::Back));
    EXPECT_TRUE(Input::IsDown(Input::Key::Back));
}

TEST(EventTest, HandlersMayComeGoAndFailWhileItFires) {
    Log::SetSink([](Log::Level, std::string_view) {});
    std::string seen;
    auto event = std::make_unique<Event<int>>();
    int second = 0;
    const int first = event->Add([&](int) {
        seen += "1";
        event->Remove(second);
        event->Add([&](int) { seen += "n"; });
        throw Error("broken");
    });
    second = event->Add([&](int) { seen += "2"; });
    event->Add([&](int value) { seen += std::to_string(value); });
    (*event)(7);
    EXPECT_EQ(seen, "17");
    event->Remove(first);
    event->Add([&](int) { event.reset(); });
    (*event)(8);
    EXPECT_EQ(seen, "178n");
    EXPECT_EQ(event, nullptr);
    Log::SetSink({});
}

}  // namespace engine

/*
 * Runs the queue of in-game notices frame by frame against a fake source of rewards and reads back
 * what the notice window shows. A test puts messages into the queue, switches the global app flow
 * between a level and the map or opens a pop-up, and lets time pass with Run. Seen turns the
 * active boards into one text, so that board, wording and order are compared together. Set-up and
 * tear-down reset the state that would outlive a test.
 */
#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "engine/scene/Label.h"
#include "ui/InGameNoticeManager.h"
#include "ui/MapPopManager.h"
#include "ui/NoticeContents.h"
#include "ui/UIInGameNotice.h"
#include "ui/UIMask.h"
#include "ui/WindowFixture.h"

namespace {

class Rewards : public RewardNotices {
public:
    Rewards() { Take(); }
    std::optional<std::string> AchievementText(int id) const override {
        // Without a text the queue skips the achievement. -1 matches none of the ids used here, so
        // at first nothing counts as claimed.
        return id == Claimed ? std::nullopt : std::optional("achieved " + std::to_string(id));
    }
    Task GetTask(int taskIndex) const override { return {"task_icon_1", "task " + std::to_string(taskIndex)}; }
    void TasksShown() override { ++Shown; }

    int Claimed = -1, Shown = 0;
};

}  // namespace

class NoticesTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
        AgileManager::Init();
    }
    void TearDown() override {
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        WindowTest::TearDown();
    }
    void Run(double seconds) {
        // Play(Frame) lasts exactly one frame, so queue, animations and windows advance in step.
        for (double time = 0; time < seconds; time += Frame) {
            m_queue.Update();
            AgileManager::Update();
            Play(Frame);
        }
    }
    UIInGameNotice& Window() { return *Windows->GetUIWindow<UIInGameNotice>(); }
    // The boards that are seen, with what stands on them.
    std::string Seen() {
        std::string seen;
        if (!Window().Visible()) return seen;
        for (const engine::Object part : Window().mUIObject.Children()) {
            if (!part.IsActive() || part.ChildCount() == 0 || part.Name() == "FakeSprite") continue;
            const bool isTask = part.Name().starts_with("TaskBoard");
            seen += part.Name() + ": " + part.Get<engine::Label>(isTask ? "TaskTitle" : "Content")->Text() + "\n";
        }
        return seen;
    }

    EffectManager m_effects;
    Rewards m_rewards;
    InGameNoticeManager m_queue;
};

TEST_F(NoticesTest, OneComesAfterTheOther) {
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    for (const int id : {1, 2, 3}) m_queue.AddAchivement(id);
    // A later notice takes the place of the one still waiting, while achievements line up.
    m_queue.AddNotice("replaced", 1);
    m_queue.AddNotice("in a level", 1);
    Run(0.5);
    EXPECT_EQ("NoticeBoard: in a level\n", Seen());
    Run(1.5);
    EXPECT_EQ("", Seen());

    // Achievements wait for the map. One whose reward was taken meanwhile says nothing.
    m_rewards.Claimed = 2;
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    m_queue.AddNotice("on the map", 1);
    Run(0.5);
    EXPECT_EQ("AchivementBoard: achieved 1\n", Seen());
    Run(1.5);
    EXPECT_EQ("AchivementBoard: achieved 3\n", Seen());
    // Counted from the switch to the map, 1 is seen at 0.5 seconds, 3 at 2.0 and the notice at
    // 4.0; the claimed one takes no time.
    Run(2);
    EXPECT_EQ("NoticeMap: on the map\n", Seen());
}

TEST_F(NoticesTest, TheCollectionsBoardCoversNothing) {
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    m_queue.AddCollect();
    Run(1);
    EXPECT_FALSE(Window().ShowsCollectBoard()) << "over the head of the level";
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    Run(1);
    EXPECT_TRUE(Window().ShowsCollectBoard());
    Windows->GetUIWindow<UIMask>()->PopUp(false);
    Run(0.5);
    EXPECT_FALSE(Window().ShowsCollectBoard()) << "over the title of the window";
    // What comes next has its whole time.
    m_queue.AddNotice("next", 3);
    // The board that was cut off must not eat into these 3 seconds. With a pop-up open the text
    // stands on NoticeBoard, on the bare map on NoticeMap.
    Run(2.5);
    EXPECT_EQ("NoticeBoard: next\n", Seen());
}

TEST_F(NoticesTest, APresentThatComesInALevelIsShownOnTheMap) {
    UIMask& present = *Windows->GetUIWindow<UIMask>();
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    MapPopManager::WhenMapIsQuiet([] { UIWindowManager::Singleton->GetUIWindow<UIMask>()->PopUp(false); });
    Run(1);
    EXPECT_FALSE(present.Visible());
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    Run(0.1);
    EXPECT_TRUE(present.Visible());
}

TEST_F(NoticesTest, TasksWaitForAQuietMapAndLeaveNothingBehind) {
    const int parts = Window().mUIObject.ChildCount();
    m_queue.AddNotice("before them", 1);
    // Task 0 comes twice: duplicates get boards of their own, in the order of adding.
    for (const int task : {4, 0, 7, 0, 2}) m_queue.AddTaskNotice(task);
    Run(0.5);
    UIMask& other = *Windows->GetUIWindow<UIMask>();
    other.PopUp(false);
    Run(2);
    EXPECT_EQ("", Seen());
    other.Close();
    MapPopManager::SetPopWindowInMap(&other, 5);
    Run(1);
    EXPECT_FALSE(m_queue.IsPopTasks());
    MapPopManager::ClearMapPopWindow();
    // No frame runs between these two calls, so the answer must follow the waiting windows
    // directly, not the next update.
    EXPECT_TRUE(m_queue.IsPopTasks()) << "another window comes between";
    Run(2);
    EXPECT_EQ("TaskBoard0: task 4\nTaskBoard1: task 0\nTaskBoard2: task 7\nTaskBoard3: task 0\nTaskBoard4: task 2\n",
              Seen());

    m_queue.AddNotice("after them", 1);
    Run(3);
    EXPECT_FALSE(m_queue.IsPopTasks());
    EXPECT_EQ(1, m_rewards.Shown);
    EXPECT_EQ("NoticeMap: after them\n", Seen());
    // A higher count would mean that task boards were left in the window.
    EXPECT_EQ(parts, Window().mUIObject.ChildCount());
}

// The stages that pay at weekends.
#include <set>

#include "economy/PlayerFixture.h"
#include "events/TimeStageManager.h"

namespace {

class TimeStagesTest : public PlayerFixture {
protected:
    void SetUp() override {
        // The event needs its switch and a number of stages that leaves room for targets ahead of
        // the player.
        GameEnviroment::Instance().OpenTimeStage = true;
        CapsConfig::TotalStageCount = 60;
    }
    void TearDown() override { GameEnviroment::Instance() = {}; }

    // The 25th of December 2026 is a Friday.
    void GoTo(int day, int hour) { Now = engine::DateTime::From(2026, 12, day, hour); }
    // Creates the manager after the start, so the event is chosen for the time that GoTo has set.
    TimeStageManager& Restart() {
        Start();
        LocalUser::Current.PayScore = 0;
        return BaseManager::Create<TimeStageManager>();
    }
};

}  // namespace

TEST_F(TimeStagesTest, StagesPayAtTheWeekend) {
    LocalUser::Current.StageAvailableCount = 40;
    // The event opens on Friday at 15:00 and closes on Sunday at 16:00. The pairs lie on both
    // sides of each border.
    const std::tuple<int, int, bool> moments[] = {
        {24, 20, false}, {25, 14, false}, {25, 15, true}, {27, 15, true}, {27, 16, false}};
    for (const auto& [day, hour, isOpen] : moments) {
        // The stored end is removed, or an event begun at one moment would still count at the
        // next.
        DB::DeleteKey("TimeStageEndTime");
        GoTo(day, hour);
        EXPECT_EQ(Restart().Active(), isOpen) << day << ", " << hour;
    }
    GoTo(26, 9);
    TimeStageManager* event = &Restart();
    // The numbers are copied, so that they can be compared with the targets after the next start.
    const int first = event->TargetStages().at(0).Stage, second = event->TargetStages().at(1).Stage;
    EXPECT_TRUE(event->IsTimeStage(first));
    EXPECT_FALSE(event->CanCollect());
    // Finishing the second target covers the first as well, so two rewards can be taken: 15 and 20
    // coins make 35.
    event->Finished(second);
    GoTo(27, 9);
    event = &Restart();
    EXPECT_EQ(event->TargetStages().at(0).Stage, first);
    EXPECT_TRUE(event->CollectRewards({}, {}));
    EXPECT_TRUE(event->CollectRewards({}, {}));
    EXPECT_FALSE(event->CollectRewards({}, {}));
    EXPECT_EQ(LocalUser::Current.Coins, 35);
    GoTo(28, 10);
    EXPECT_FALSE(Restart().Active());
}

TEST_F(TimeStagesTest, WhatAnotherDeviceHasPassedPaysNothingHere) {
    LocalUser::Current.StageAvailableCount = 40;
    GoTo(26, 9);
    TimeStageManager& event = Restart();
    const int first = event.TargetStages().at(0).Stage, second = event.TargetStages().at(1).Stage;
    // Having the stage available isn't having passed it. One more, and it has been passed without
    // Finished being called here.
    LocalUser::Current.StageAvailableCount = first;
    event.StartTimeStage();
    EXPECT_TRUE(event.IsTimeStage(first)) << "the player is still to come there";
    LocalUser::Current.StageAvailableCount = first + 1;
    event.StartTimeStage();
    EXPECT_FALSE(event.IsTimeStage(first));
    EXPECT_FALSE(event.CanCollect());
    // Unlike a win that covers both targets, this one pays a single reward, because the first
    // target was already passed elsewhere.
    event.Finished(second);
    EXPECT_TRUE(event.CollectRewards({}, {}));
    EXPECT_FALSE(event.CollectRewards({}, {}));
    // The player is at the last of the 60 stages, so the event is off although it is still
    // Saturday.
    LocalUser::Current.StageAvailableCount = 60;
    event.StartTimeStage();
    EXPECT_FALSE(event.Active());
}

TEST_F(TimeStagesTest, TheFirstOneIsTwoOrThreeStagesAhead) {
    LocalUser::Current.StageAvailableCount = 40;
    std::set<int> drawn;
    for (int moment = 0; moment < 40; ++moment) {
        DB::DeleteKey("TimeStageEndTime");
        GoTo(26, 9);
        // The forty starts lie 25 milliseconds apart within one second, and even so both distances
        // have to turn up: 42 and 43 from stage 40.
        Now = Now.AddSeconds(0.025 * moment);
        drawn.insert(Restart().TargetStages().at(0).Stage);
    }
    EXPECT_EQ(drawn, (std::set{42, 43}));
}

TEST_F(TimeStagesTest, WhatWasReachedCanStillBeTakenAfterTheEnd) {
    LocalUser::Current.StageAvailableCount = 40;
    GoTo(26, 9);
    TimeStageManager* event = &Restart();
    const int first = event->TargetStages().at(0).Stage, second = event->TargetStages().at(1).Stage;
    event->Finished(first);
    // Monday is after the end. The second target no longer counts, while the reward for the first
    // is kept through the restart.
    GoTo(28, 9);
    event->Finished(second);
    EXPECT_FALSE(event->IsTimeStage(second)) << "it is too late for that one";
    event = &Restart();
    ASSERT_TRUE(event->Active());
    EXPECT_EQ(event->TargetStages().at(0).Stage, first);
    EXPECT_TRUE(event->CollectRewards({}, {}));
    EXPECT_FALSE(event->CollectRewards({}, {}));
    // The 15 coins of the first target alone. With them taken nothing holds the event open.
    EXPECT_EQ(LocalUser::Current.Coins, 15);
    EXPECT_FALSE(event->Active());
    // The next one begins after that, also without a restart.
    Now = engine::DateTime::From(2027, 1, 2, 9);
    event->StartTimeStage();
    EXPECT_TRUE(event->Active());
    EXPECT_EQ(event->FinishedStageIndex(), -1);
}

TEST_F(TimeStagesTest, AClockThatWasAheadLeavesNoEndlessEvent) {
    LocalUser::Current.StageAvailableCount = 40;
    Now = engine::DateTime::From(2036, 1, 5, 9);  // a Saturday
    EXPECT_TRUE(Restart().Active());
    // Back to a Wednesday in 2026, while the stored end lies in 2036. A mere look at whether the
    // end is still to come would keep the event open for years.
    GoTo(23, 9);
    EXPECT_FALSE(Restart().Active());
}

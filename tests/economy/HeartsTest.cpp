/*
 * Checks the heart rules without any window: hearts come back with time, free time makes stages
 * cost nothing, and a won stage returns its heart. HeartManager works out its state from stored
 * times when it is asked, so a test moves the clock with Pass and then calls RefreshHeart.
 */
#include "economy/PlayerFixture.h"

namespace {

using Hearts = HeartManager;
using HeartsTest = PlayerFixture;

constexpr double Interval = 1800;

}  // namespace

TEST_F(HeartsTest, ComeBackWithTimeAndKeepWhatIsLeftOver) {
    Hearts::UseHeart();
    Hearts::UseHeart();
    Hearts::UseHeart();
    // An interval has to be exceeded, not just reached. Together with the next Pass 3700 seconds
    // have gone by, which is two hearts and 100 seconds over.
    Pass(Interval);
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 2) << "exactly one interval is not enough";
    Pass(Interval + 100);
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 4);
    // This span is the time already run towards the next heart, not the 1700 seconds still to
    // wait.
    EXPECT_NEAR(Hearts::GetNextHeartSpan().TotalSeconds(), 100, 0.1);

    Start();
    EXPECT_EQ(Hearts::HeartCount, 4);
    Pass(7 * 86400);
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 5);
}

TEST_F(HeartsTest, AClockThatWasYearsAheadLosesNothing) {
    Hearts::UseHeart();
    Pass(-3 * 365 * 86400.0);
    EXPECT_EQ(Hearts::SecondsToNextHeart(), Interval);
    // The refresh must start the wait anew at the corrected time; otherwise the next heart would
    // be three years away.
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 4);
    Pass(Interval + 1);
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 5);
}

TEST_F(HeartsTest, AClockThatIsPutRightStopsNoHeart) {
    Hearts::UseHeart();
    Pass(-2 * 3600);
    Hearts::RefreshHeart();
    Pass(Interval + 1);
    Hearts::RefreshHeart();
    EXPECT_EQ(Hearts::HeartCount, 5);
}

TEST_F(HeartsTest, FreeTimesAddUpAndCostNothing) {
    Hearts::UseHeart();
    Hearts::StartFreeHeart(engine::TimeSpan::FromMinutes(20));
    EXPECT_EQ(Hearts::HeartCount, 5);
    Hearts::StartFreeHeart(engine::TimeSpan::FromMinutes(1440));
    EXPECT_TRUE(Hearts::IsFreeHeart());
    Pass(1);
    // 20 and 1440 minutes add up to 24:20:00, less the one second that passed.
    EXPECT_EQ(Hearts::GetFreeHeartRestTimeStr(), "24:19:59");
    Start();
    Hearts::EnterStage();
    EXPECT_EQ(Hearts::HeartCount, 5);
    Hearts::ExitStageRecoverHeart();
    EXPECT_EQ(Hearts::HeartCount, 5);

    // An end that passed while nobody asked takes nothing from the next gift.
    Pass(10 * 86400);
    Hearts::StartFreeHeart(engine::TimeSpan::FromMinutes(5));
    Pass(299);
    EXPECT_TRUE(Hearts::IsFreeHeart());
    Pass(1);
    EXPECT_FALSE(Hearts::IsFreeHeart());
}

TEST_F(HeartsTest, AWonLevelGivesItsHeartBackOnce) {
    Hearts::EnterStage();
    EXPECT_EQ(Hearts::HeartCount, 4);
    Hearts::ExitStageRecoverHeart();
    // Without this the hearts would be full, and the limit of 5 would hide a second heart given
    // back.
    Hearts::UseHeart();
    Hearts::ExitStageRecoverHeart();
    EXPECT_EQ(Hearts::HeartCount, 4);
}

TEST_F(HeartsTest, ALevelThatFoundNoneGivesNoneBack) {
    // The sixth entry finds no heart, so it must not leave the claim of the fifth in force.
    for (int i = 0; i < 6; ++i) Hearts::EnterStage();
    EXPECT_EQ(Hearts::HeartCount, 0);
    Hearts::ExitStageRecoverHeart();
    EXPECT_EQ(Hearts::HeartCount, 0);
}

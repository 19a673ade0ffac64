// Activities that only the operator's tables bring.
#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "events/ActivityManager.h"
#include "play/LevelKind.h"

namespace {

class ActivitiesTest : public PlayerFixture {
protected:
    // The manager is created after Start, and the tests take the returned reference again after
    // each restart instead of keeping the old one.
    ActivityManager& Restart() {
        Start();
        return BaseManager::Create<ActivityManager>();
    }
    // A test fills these texts before its first Restart, because the manager works from them once
    // it is created.
    TestTexts Tables;
};

}  // namespace

TEST_F(ActivitiesTest, OneRunsOnceForThePlayer) {
    // The first row is the lucky draw, open for 120 minutes from the player's first start. The
    // second begins on the 23rd and isn't open yet, so two of the three rows count.
    Tables.Texts["Activity"] =
        "1 1 0 4 icon img 2026-12-20_00:00:00|2026-12-24_00:00:00|120 2026-12-18|soon\n"
        "2 1 1 1 icon img 2026-12-23_00:00:00|2026-12-24_00:00:00\n"
        "3 1 0";
    ActivityManager* activities = &Restart();
    EXPECT_EQ(activities->Times.GetOpenedActivitiesData().size(), 2u);
    EXPECT_TRUE(activities->Times.IsTimeActivityAvailable(ActivityType::LUCKY_DRAW));
    EXPECT_FALSE(activities->Times.IsNoLimitHeartAvailable());
    EXPECT_EQ(activities->Gifts.FreeChances(), 1);
    Pass(3600);
    activities = &Restart();
    // An hour later the draw is still open, but a second start on the same day adds no further
    // free chance.
    EXPECT_EQ(activities->Gifts.FreeChances(), 1) << "one a day";
    EXPECT_TRUE(activities->Times.IsNewActivity(3));
    activities->Times.SetActivityNotNew(3);
    // Together with the hour before, 7201 seconds have gone by, one more than the 7200 of the 120
    // minutes.
    Pass(3601);
    activities = &Restart();
    EXPECT_FALSE(activities->Times.IsTimeActivityAvailable(ActivityType::LUCKY_DRAW)) << "its two hours are over";
    EXPECT_EQ(activities->Gifts.FreeChances(), 0);
    EXPECT_FALSE(activities->Times.IsNewActivity(3));
}

TEST_F(ActivitiesTest, ADayThatWasMissedIsOpenedForCoins) {
    Tables.Texts["ActivityLevel"] = "1 15 30 gold:10\n2 16 30 gold:20\n3 16 30 gold:40";
    LocalUser::Current.FinishedStageCount = 16;
    // This first start fixes day one. Two days later the player stands on day 3, with day 2
    // missed.
    Restart();
    Pass(2 * 86400);
    LevelActivity& levels = Restart().Levels;
    EXPECT_EQ(levels.GetLevelCurrentDay(), 3);
    EXPECT_TRUE(levels.GetLevelReward(3, {}, {}));
    EXPECT_FALSE(levels.GetLevelReward(3, {}, {}));
    // A missed day gives nothing until LevelRestart has opened it for 30 coins. The 40 coins of
    // day 3 have to come first to pay for it.
    EXPECT_FALSE(levels.GetLevelReward(2, {}, {}));
    EXPECT_TRUE(levels.LevelRestart(2));
    EXPECT_TRUE(levels.GetLevelReward(2, {}, {}));
    EXPECT_FALSE(levels.LevelRestart(4));
    EXPECT_EQ(LocalUser::Current.Coins, 40 - 30 + 20);
}

TEST_F(ActivitiesTest, ADayAsksForPieces) {
    Tables.Texts["ActivityDailyData"] = "7 1 2 3,5 gold:10|gold:20";
    Tables.Texts["ActivityDaily"] = GlobalVars::ServerTime().Format("yyyy-MM-dd") + " 7";
    DailyActivity& today = Restart().Daily;
    // A kind of level with the challenge flow. Pieces eaten there don't count for the day.
    struct Round : LevelKind {
        Round() : LevelKind("Round") {}
        TAppFlow Flow() const override { return TAppFlow::GameMode_Challenge; }
    } round;
    round.Choose(1);
    today.AddEatBlock(TBlockColor::Green, 3);
    LevelKind::Plain().Choose(1);
    // Blue isn't the colour asked for and the three green ones of the round were ignored, so 2 of
    // 3 are there and one more green earns the first 10 coins. The second step asks for 5.
    today.AddEatBlock(TBlockColor::Blue, 3);
    today.AddEatBlock(TBlockColor::Green, 2);
    EXPECT_FALSE(today.GetDailyActivityReward({}, {}));
    today.AddEatBlock(TBlockColor::Green, 1);
    EXPECT_TRUE(today.GetDailyActivityReward({}, {}));
    EXPECT_FALSE(today.GetDailyActivityReward({}, {}));
    EXPECT_EQ(LocalUser::Current.Coins, 10);
    // The day changes while the game runs on, so the same object has to drop yesterday's progress
    // without a restart.
    Pass(86400);
    EXPECT_FALSE(today.IsDailyActivityRewardAvailable());
    EXPECT_EQ(today.DailyActivityProgress(), 0);
}

TEST_F(ActivitiesTest, AMissionAsksForDaysInARow) {
    Tables.Texts["Activity"] = "1 1 0 5 icon img 2026-12-01|2027-12-01";
    Tables.Texts["ActivityPhoneFare"] = "1 2 3\n2 3 10";
    // The starts fall on days 1, 2, 4, 5 and 6. The gap before day 4 sets the row back to one, so
    // three days in a row are reached on day 6 and not on day 4.
    for (const bool isMissed : {false, true, false, false}) {
        EXPECT_FALSE(Restart().Missions.PhoneFareMissionFinish());
        Pass(isMissed ? 2 * 86400 : 86400);
    }
    PhoneFareMissions& missions = Restart().Missions;
    EXPECT_TRUE(missions.PhoneFareMissionFinish());
    // The second mission wants rank 10 or better, so 11 fails and 10 passes. After it no mission
    // is left.
    missions.PhoneFareActivityChallengeRank = 11;
    EXPECT_FALSE(missions.InvokePhoneFareMission(ActivityPhoneFareType::CHALLENGE_RANK));
    missions.PhoneFareActivityChallengeRank = 10;
    EXPECT_TRUE(missions.PhoneFareMissionFinish());
    EXPECT_EQ(missions.CurrentPhoneFareActivity(), nullptr);
}

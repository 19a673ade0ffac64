/*
 * Takes a player through the Christmas and Halloween festivals over several years, with the clock
 * and the switches under the test's control. StartOn sets the date, starts the game and creates
 * the FestivalManager, so a second call plays the part of closing the game and opening it on
 * another day. Where a test sets Now by itself, the game runs on and RefreshActive has to notice
 * the change. Win moves a festival forward level by level, after which presents, star boxes,
 * energy and lives are checked. A present that waits keeps its festival open beyond its end, and
 * many of the cases rest on that.
 */
#include "anim/AgileManager.h"
#include "cloud/CloudRoom.h"
#include "core/BackEnd.h"
#include "core/ConfigOperator.h"
#include "core/ServerFlag.h"
#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "events/FestivalManager.h"
#include "events/UIChristmasMap.h"
#include "events/UIHalloweenMap.h"
#include "ui/WindowFixture.h"

namespace {

constexpr int Half = 1800;  // seconds until a unit of energy is back

class FestivalTest : public PlayerFixture {
protected:
    FestivalTest() {
        GameEnviroment& build = GameEnviroment::Instance();
        // The build settings are one shared object, so they are cleared before the switches are
        // set, and the destructor clears them again for the next test.
        build = {};
        build.OffLineMode = build.OpenChristmas = build.OpenHalloween = true;
        LocalUser::Current.StageAvailableCount = 8;
    }
    ~FestivalTest() override { GameEnviroment::Instance() = {}; }

    // The game starts on that day.
    void StartOn(int year, int month, int day, int hour = 12) {
        // The date has to stand before the manager is created, because that is when it decides
        // which festival is on.
        Now = engine::DateTime::From(year, month, day, hour);
        Start();
        BaseManager::Create<FestivalManager>();
    }
    static ChristmasActivity& Christmas() { return *FestivalManager::Instance->christmasActivity; }
    static HalloweenActivity& Halloween() { return *FestivalManager::Instance->halloweenActivity; }
    // Goes on from the last finished level, so two calls add up: 5 and 5 make 10. With 0 levels it
    // does nothing.
    static void Win(FestivalActivity& festival, int levels, int stars = 3) {
        for (int i = 0; i < levels; ++i) {
            festival.currentStageId = festival.FinishedStageId() + 1;
            festival.LevelWon(stars);
        }
    }
};

// A back end whose Christmas has a level more than there is room for.
struct LongChristmas : BackEnd {
    // An object of this type has to exist before StartOn, which is when the tables are read.
    LongChristmas() { Take(); }
    std::optional<std::string> DownloadedText(const std::string& fileName) const override {
        // No text for any other file, so the remaining tables are still the game's own.
        if (fileName != "ChristmasStages") return std::nullopt;
        std::string text;
        // The loop includes MostLevels itself, which makes one row too many. Each row names
        // Christmas1, so that the result shows which table was used.
        for (int i = 0; i <= FestivalTables::MostLevels; ++i) text += std::to_string(i + 1) + "\tChristmas1\n";
        return text;
    }
};

}  // namespace

TEST_F(FestivalTest, EveryPlayerHasItForItsFullLength) {
    StartOn(2026, 12, 17);
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), nullptr);
    StartOn(2027, 1, 2);
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), nullptr) << "who comes after new year is too late";

    StartOn(2026, 12, 30);
    ASSERT_EQ(FestivalManager::Instance->CurrentActivity(), &Christmas());
    // The 17 days count from the player's own first day. From 30 December at noon they reach to 16
    // January at noon, so the 15th is inside and the 17th outside.
    EXPECT_DOUBLE_EQ(Christmas().GetActivityCountDown().TotalDays(), 17);
    StartOn(2027, 1, 15);
    EXPECT_TRUE(Christmas().IsActive());
    StartOn(2027, 1, 17);
    EXPECT_FALSE(Christmas().IsActive());

    // The same stored player is taken on to the next festival, which begins although Christmas has
    // been and gone.
    StartOn(2027, 10, 31);
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), &Halloween());

    StartOn(2028, 5, 1);
    // The clock moves without a new start, so the end has to be worked out for 2029 and not for
    // the year in which the game was opened.
    Now = engine::DateTime::From(2029, 10, 31);
    EXPECT_FALSE(Halloween().HasEnded()) << "the game runs on into the next year";
}

TEST_F(FestivalTest, HasNoMoreLevelsThanItsMapHasPlaces) {
    const LongChristmas backEnd;
    StartOn(2026, 12, 24);
    // The long table is refused as a whole and the game's own is used. Had it merely been cut, the
    // last level would be Christmas1.
    EXPECT_EQ(Christmas().tables.stages.back(), "Christmas10");
}

TEST_F(FestivalTest, AWrongDateThatWasPutRightLeavesNothingBehind) {
    StartOn(2031, 12, 20);
    EXPECT_TRUE(Christmas().IsActive());
    Christmas().LevelFail();
    StartOn(2026, 12, 24);
    // The full 17 days run from 24 December 2026, and nothing of 2031 is left in the count. They
    // end on 10 January, so by February it is over.
    EXPECT_DOUBLE_EQ(Christmas().GetActivityCountDown().TotalDays(), 17);
    StartOn(2027, 2, 1);
    EXPECT_FALSE(Christmas().IsActive());
}

TEST_F(FestivalTest, AStartInThePastTakesNothing) {
    StartOn(2026, 12, 24);
    Win(Christmas(), 4);
    // One present and the boxes that the stars have opened are taken first, so that a lost mark
    // would show up as a reward offered twice.
    Christmas().SendReward();
    while (Christmas().IsOpenBox()) Christmas().SendBoxReward();
    // The clock goes back by a day, by months and by years. The four finished levels have to
    // outlast each of these starts.
    for (const auto& [year, month, day] : {std::tuple(2026, 12, 23), {2026, 5, 1}, {2020, 1, 1}}) {
        StartOn(year, month, day);
        EXPECT_EQ(Christmas().FinishedStageId(), 4) << year << "/" << month;
    }
    StartOn(2026, 12, 25);
    EXPECT_TRUE(Christmas().IsActive());
    EXPECT_EQ(Christmas().FinishedStageId(), 4);
    EXPECT_FALSE(Christmas().IsSendRewards()) << "it was taken";
}

TEST_F(FestivalTest, OneThatIsSwitchedOffForgetsNothing) {
    // Outside the offline mode the flags from the server decide which festivals are on, in place
    // of the build's own switches.
    GameEnviroment::Instance().OffLineMode = false;
    const auto startWith = [this](const std::string& flags, int month, int day) {
        // The flags are loaded before the start, so that the new manager already sees them.
        ServerFlag::Instance().LoadServerFlag(flags);
        StartOn(2026, month, day);
    };
    startWith("OpenHalloween,1", 10, 31);
    Win(Halloween(), 5);
    Halloween().SendReward();
    startWith("OpenHalloween,0", 11, 1);
    EXPECT_FALSE(Halloween().IsActive());
    startWith("OpenHalloween,1", 11, 1);
    EXPECT_EQ(Halloween().FinishedStageId(), 5);
    EXPECT_FALSE(Halloween().IsSendRewards()) << "it was taken";

    // Off after its end it keeps the present that waits, and stands in nobody's way.
    Win(Halloween(), 5);
    // Halloween's 17 days ended on 17 November, and what is left of it is the second present.
    // While switched off it doesn't hold that place, so Christmas is the current one.
    startWith("OpenHalloween,0|OpenChristmas,1", 12, 24);
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), &Christmas());
    // Switched on again, it is active in December for the sake of that present. Index 1 is the
    // second one, as the first was taken in October.
    startWith("OpenHalloween,1", 12, 24);
    EXPECT_TRUE(Halloween().IsActive());
    EXPECT_EQ(Halloween().GetRewardIndex(), 1);
    // The flags sit in a shared instance that this fixture's destructor doesn't touch, so they are
    // emptied here.
    ServerFlag::Instance().LoadServerFlag("");
}

TEST_F(FestivalTest, TheNextYearsBeginsAnewHoweverThePlayerMetTheLast) {
    // He met it in one sitting, or comes back only when the next one is on, perhaps with a present that waits.
    int year = 2024;
    for (const auto& [levels, isSeenBetween] : {std::pair(5, true), {5, false}, {10, false}}) {
        // The rounds begin in 2026, 2028 and 2030. Each looks into the year after its own and ends
        // on 1 January two years on, so the dates run forward throughout.
        year += 2;
        StartOn(year, 5, 1);
        Now = engine::DateTime::From(year, 10, 31, 12);
        Halloween().RefreshActive();
        Win(Halloween(), levels);
        // Takes one present. After 5 levels nothing is left, but after 10 the second one still
        // waits when the next year comes.
        Halloween().SendReward();
        if (isSeenBetween) StartOn(year, 12, 1);
        StartOn(year + 1, 10, 31);
        while (Halloween().IsSendRewards()) Halloween().SendReward();
        Halloween().RefreshActive();
        EXPECT_TRUE(Halloween().IsActive());
        EXPECT_EQ(Halloween().FinishedStageId(), 0);
        EXPECT_FALSE(Halloween().rewards[0].HadReward);
        // By January the festival just begun is over, so the next round doesn't start in the
        // middle of it.
        StartOn(year + 2, 1, 1);
    }
}

TEST_F(FestivalTest, TheNextOneComesWhenTheLastPresentIsTaken) {
    StartOn(2026, 11, 5);
    Win(Halloween(), 5);
    Now = engine::DateTime::From(2026, 12, 24, 12);
    // Halloween is refreshed before Christmas. The order matters below: once the present is taken,
    // Halloween ends first and Christmas can begin in the same pass.
    for (FestivalActivity* festival : {static_cast<FestivalActivity*>(&Halloween()), {&Christmas()}})
        festival->RefreshActive();
    EXPECT_TRUE(Halloween().IsActive()) << "a present waits";
    EXPECT_FALSE(Christmas().IsActive());
    Halloween().SendReward();
    for (FestivalActivity* festival : {static_cast<FestivalActivity*>(&Halloween()), {&Christmas()}})
        festival->RefreshActive();
    EXPECT_FALSE(Halloween().IsActive());
    EXPECT_TRUE(Christmas().IsActive());
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), &Christmas());
}

TEST_F(FestivalTest, AHalloweenRunThatIsOverShowsTheFirstLevel) {
    TestWindows screen;
    // The animations are set up before a window is shown and are reset again at the end of the
    // test.
    AgileManager::Init();
    StartOn(2026, 10, 31);
    // Both presents are taken here, after levels 5 and 10. The ten wins that follow earn nothing
    // more, so the finished run goes back to level 0 at once instead of waiting for a present.
    for (int i = 0; i < 2; ++i) {
        Win(Halloween(), 5);
        Halloween().SendReward();
    }
    Win(Halloween(), 10);
    auto& map = *screen.Windows->GetUIWindow<UIHalloweenMap>();
    map.ShowWindow();
    screen.Play(0.3);
    EXPECT_EQ(Halloween().FinishedStageId(), 0);
    EXPECT_TRUE(map.mUIObject.Get<engine::Button>("Level1")->TakesTaps());
    AgileManager::Reset();
}

// The back end can send more presents than the map has places for.
TEST_F(FestivalTest, APresentWithoutAPlaceOpensAllTheSame) {
    TestTexts backEnd;
    // Four presents, one for each of the first four levels.
    backEnd.Texts["ChristmasRewards"] = "1 gold:10\n2 gold:10\n3 gold:10\n4 gold:10\n";
    TestWindows screen;
    RegisterCloudParts();
    AgileManager::Init();
    StartOn(2026, 12, 24);
    // Winning with 0 stars keeps the star boxes out of it. Three of the four presents are taken,
    // which leaves the one at index 3 for the map to open.
    Win(Christmas(), 4, 0);
    for (int i = 0; i < 3; ++i) Christmas().SendReward();
    FestivalManager::Instance->isLevelUp = false;
    screen.Windows->GetUIWindow<UIChristmasMap>()->ShowWindow();
    screen.Play(3);
    EXPECT_TRUE(screen.Windows->IsVisible("UIChristmasReward"));
    AgileManager::Reset();
}

TEST_F(FestivalTest, EnergyComesBackWithTheRestOfAnInterval) {
    StartOn(2026, 10, 31);
    FestivalEnergy& energy = Halloween().energy;
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(energy.UseEnergy());
    EXPECT_FALSE(energy.UseEnergy());
    // Exactly 1800 seconds give nothing back yet, since the interval has to be exceeded.
    Pass(Half);
    energy.RefreshEnergy();
    EXPECT_EQ(energy.EnergyCount(), 0) << "not before the interval is over";
    // Now 3700 seconds have passed, which is two intervals and 100 seconds. The rest isn't lost:
    // the next unit is due in 1700 seconds and not in 1800.
    Pass(Half + 100);
    energy.RefreshEnergy();
    EXPECT_EQ(energy.EnergyCount(), 2);
    EXPECT_DOUBLE_EQ(energy.GetEnergyCountDown().TotalSeconds(), Half - 100);
    Pass(20 * Half);
    energy.RefreshEnergy();
    EXPECT_TRUE(energy.IsFull());

    EXPECT_TRUE(energy.CanGetFreeEnergy());
    energy.AddFreeEnergy();
    // The free unit follows the same rule with its own wait. After 1500 seconds it is still
    // closed, and one second later it is open.
    Pass(25 * 60);
    EXPECT_FALSE(energy.CanGetFreeEnergy());
    Pass(1);
    EXPECT_TRUE(energy.CanGetFreeEnergy());

    // The clock was ahead, and is put right.
    energy.UseEnergy();
    energy.AddFreeEnergy();
    energy.UseEnergy();
    // Both waits now seem to have begun five hours in the future. RefreshEnergy lets them start
    // again from the present, so 1801 seconds are enough for both and the player doesn't wait out
    // the five hours.
    Pass(-5 * 3600);
    energy.RefreshEnergy();
    EXPECT_FALSE(energy.CanGetFreeEnergy());
    Pass(Half + 1);
    energy.RefreshEnergy();
    EXPECT_TRUE(energy.IsFull());
    EXPECT_TRUE(energy.CanGetFreeEnergy());
}

TEST_F(FestivalTest, ThreeLossesEndAChristmasRun) {
    StartOn(2026, 12, 24);
    Win(Christmas(), 4);
    // The progress is looked at before each loss, so the first two leave the 4 finished levels
    // alone and the third takes the run back to 0.
    for (const int lives : {2, 1, 0}) {
        EXPECT_EQ(Christmas().FinishedStageId(), 4);
        Christmas().LevelFail();
        EXPECT_EQ(Christmas().GetActivityEnergy(), lives);
    }
    EXPECT_EQ(Christmas().FinishedStageId(), 0);
    EXPECT_EQ(Christmas().GetStageStars(3), 3) << "stars stay";
    // A single unit of energy brings back all three lives.
    Christmas().energy.AddEnergy(1);
    EXPECT_EQ(Christmas().GetActivityEnergy(), 3);

    // Energy that came back while the game was closed brings the lives, too.
    for (int i = 0; i < 3; ++i) Christmas().LevelFail();
    StartOn(2026, 12, 25);
    // The energy returns by the clock, but RefillLives is what turns it into lives after the
    // start.
    Christmas().RefillLives();
    EXPECT_EQ(Christmas().GetActivityEnergy(), 3);
}

TEST_F(FestivalTest, AHalloweenLossLeadsBackToThePagesFirstLevel) {
    StartOn(2026, 10, 31);
    // A page has five levels, and a loss goes back to the last full page: 7 finished become 5, and
    // 4 become 0.
    for (const auto& [finished, left] : {std::pair(0, 0), {4, 0}, {5, 5}, {7, 5}, {9, 5}}) {
        // Sets the run back to 0. Win counts on from the last finished level, so without this the
        // cases would add up.
        Halloween().AllLevelFinished();
        Win(Halloween(), finished);
        Halloween().LevelFail();
        EXPECT_EQ(Halloween().FinishedStageId(), left) << finished;
        EXPECT_EQ(Halloween().currentStageId, left + 1) << finished;
    }
}

TEST_F(FestivalTest, PresentsAreGivenOnce) {
    StartOn(2026, 10, 31);
    Win(Halloween(), 5);
    EXPECT_EQ(Halloween().GetCurrentMap(), 0) << "the page stays while its present waits";
    const int coins = LocalUser::Current.Coins;
    Halloween().SendReward();
    EXPECT_GT(LocalUser::Current.Coins, coins);
    // Taking the present is what turns the page, from map 0 to map 1.
    EXPECT_TRUE(Halloween().NeedSwitchMap());
    EXPECT_EQ(Halloween().GetCurrentMap(), 1);

    // The game ends before the last one is taken, and the festival, too: it still waits, and the run begins anew only
    // afterwards.
    Win(Halloween(), 5);
    // The 17 days ended on 17 November, so three days later the second present alone keeps the
    // festival active.
    StartOn(2026, 11, 20);
    ASSERT_TRUE(Halloween().IsActive());
    EXPECT_EQ(Halloween().GetRewardIndex(), 1);
    Halloween().SendReward();
    // Taking the present doesn't close the festival by itself here. The refresh sees that nothing
    // waits any longer, ends it and sets the levels back.
    Halloween().RefreshActive();
    EXPECT_FALSE(Halloween().IsActive());
    EXPECT_TRUE(Halloween().IsGetAllReward());
    EXPECT_EQ(Halloween().FinishedStageId(), 0);
    Win(Halloween(), 10);
    EXPECT_FALSE(Halloween().IsSendRewards());

    // The next year there are new ones.
    StartOn(2027, 5, 1);
    StartOn(2027, 10, 31);
    EXPECT_FALSE(Halloween().IsGetAllReward());
    EXPECT_EQ(Halloween().FinishedStageId(), 0);
}

TEST_F(FestivalTest, StarsOpenBoxesInTheirOrder) {
    StartOn(2026, 12, 24);
    Win(Christmas(), 6);
    // Six levels with 3 stars each make 18. The newest three belong to level index 5, which is the
    // sixth, as the index counts from 0.
    EXPECT_EQ(Christmas().newStarsCount, 3);
    EXPECT_EQ(Christmas().newStarsLevel, 5);
    // Each box that is taken makes the next one the current box. The loop ends at the first that
    // asks for more than the 18 stars.
    for (int box = 0; Christmas().IsOpenBox(); ++box) {
        EXPECT_EQ(Christmas().GetBoxIndex(), box);
        Christmas().SendBoxReward();
    }
    EXPECT_GT(Christmas().GetCurrentBox()->rewardLevel, 18);
}

TEST_F(FestivalTest, ANewWinterHasNewStarsAndBoxes) {
    // He comes back in summer, or only when the next one is on.
    for (const auto& [year, isSeenBetween] : {std::pair(2026, true), {2030, false}}) {
        StartOn(year, 12, 24);
        Christmas().LevelFail();
        // All ten levels with 3 stars make 30, enough for every box. With the run complete no
        // lives are at stake.
        Win(Christmas(), 10);
        while (Christmas().IsSendRewards()) Christmas().SendReward();
        while (Christmas().IsOpenBox()) Christmas().SendBoxReward();
        EXPECT_TRUE(Christmas().IsOpenAllBox());
        EXPECT_EQ(Christmas().levels.LivesAtStake(), 0);
        if (isSeenBetween) StartOn(year + 1, 5, 1);
        StartOn(year + 1, 12, 24);
        EXPECT_FALSE(Christmas().HasEnded());
        EXPECT_EQ(Christmas().GetStarsCount(), 0);
        // The current box is compared by address: it has to be the first element of starsBox
        // itself.
        EXPECT_EQ(Christmas().GetCurrentBox(), &Christmas().starsBox.front());
        EXPECT_EQ(Christmas().levels.LivesAtStake(), 3);
    }
}

TEST_F(FestivalTest, TablesFitTogether) {
    StartOn(2026, 12, 24);
    ASSERT_NE(FestivalManager::Instance->halloweenActivity, nullptr);
    for (const FestivalActivity* festival :
         {static_cast<FestivalActivity*>(&Christmas()), static_cast<FestivalActivity*>(&Halloween())}) {
        EXPECT_GT(festival->LevelCount(), 0);
        // Each level named in the table needs a text of its own, or the player would come to a
        // level that can't be loaded.
        for (const std::string& level : festival->tables.stages) EXPECT_TRUE(ConfigOperator(level).FindText()) << level;
        // The last map and the last present both end at the last level. Otherwise there would be
        // levels without a map, or a present that no win can reach.
        EXPECT_EQ(festival->tables.maps.back().endLevel, festival->LevelCount());
        EXPECT_EQ(festival->rewards.back().rewardLevel, festival->LevelCount());
    }
    // They share the names of their stored marks.
    for (const FestivalReward& box : Christmas().starsBox)
        for (const FestivalReward& reward : Christmas().rewards) EXPECT_NE(box.rewardLevel, reward.rewardLevel);
}

TEST_F(FestivalTest, OneWithoutItsTablesIsOff) {
    engine::Resources::RemoveFolders();
    StartOn(2026, 12, 24);
    EXPECT_EQ(FestivalManager::Instance->christmasActivity, nullptr);
    EXPECT_EQ(FestivalManager::Instance->CurrentActivity(), nullptr);
    // With no current festival both calls have to cope with a null activity: the first shows
    // nothing, the second reports that it pushed nothing.
    FestivalManager::Instance->ShowFestivalMap();
    EXPECT_FALSE(FestivalManager::Instance->LoginPush());
}

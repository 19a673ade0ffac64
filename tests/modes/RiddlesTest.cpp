// The riddles' states, boxes and clocks, without a window.
#include "core/BackEnd.h"
#include "economy/PlayerFixture.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/scene/Localization.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"
#include "modes/RiddleManager.h"
#include "modes/RiddleTables.h"

namespace {

using enum RiddleManager::LevelState;

class RiddlesTest : public PlayerFixture {
protected:
    static constexpr int Hour = 3600;

    RiddlesTest() { Restart(); }

    // As after the end of the game.
    RiddleManager& Restart() {
        Start();
        return BaseManager::Create<RiddleManager>();
    }
    static RiddleManager& Riddles() { return *RiddleManager::Instance; }
    // The stages before its own are won, and its boards are.
    static void Solve(int riddle) {
        LocalUser::Current.FinishedStageCount = Riddles().GetOpenStage(riddle);
        for (RiddleManager::CurSubLevel = 1; RiddleManager::CurSubLevel <= 3; ++RiddleManager::CurSubLevel) {
            RiddleManager::CurStageNum = riddle;
            Riddles().PassCurrentSubLevel(3, 1000);
        }
    }
    static void WinStars(int stars) {
        LocalUser::Current.StageScores.Set(0, 1);
        LocalUser::Current.StageStars.Set(0, stars);
        LocalUser::Current.SumStars();
    }
};

}  // namespace

TEST_F(RiddlesTest, EachBoardBelongsToARiddle) {
    int boards = 0;
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels")))
        boards += file.path().filename().string().starts_with("RiddleLevel");
    EXPECT_EQ(Riddles().Count() * RiddleManager::LEVEL_NUM, boards);
}

TEST_F(RiddlesTest, ARiddleGoesThroughItsStates) {
    LocalUser& user = LocalUser::Current;
    user.FinishedStageCount = 13;
    EXPECT_EQ(Riddles().GetLevelState(1), NOT_ARRIVED);
    EXPECT_EQ(Riddles().GetLevelState(99), NOT_ARRIVED);
    user.FinishedStageCount = 14;
    WinStars(100);
    EXPECT_EQ(Riddles().GetLevelState(1), LOCKED);
    WinStars(0);
    Solve(1);
    EXPECT_EQ(Riddles().GetLevelState(1), CAN_NOT_OPEN);
    EXPECT_FALSE(Riddles().OpenBox(1));
    WinStars(21);  // 30 with those of the riddle
    EXPECT_EQ(Riddles().GetLevelState(1), CAN_OPEN);
    EXPECT_TRUE(Riddles().HasAvailableBox());
    ASSERT_TRUE(Riddles().OpenBox(1));
    EXPECT_EQ(Riddles().GetLevelState(1), OPENING);
    EXPECT_FALSE(Riddles().GetReward(1));
    Pass(Hour - 1);
    EXPECT_EQ(Restart().GetLevelState(1), OPENING);
    Pass(1);
    EXPECT_EQ(Riddles().GetLevelState(1), CAN_GET);
    const int coins = user.Coins;
    EXPECT_TRUE(Riddles().GetReward(1));
    EXPECT_FALSE(Riddles().GetReward(1)) << "it pays once";
    EXPECT_EQ(user.Coins, coins + 20);
    EXPECT_EQ(Restart().GetLevelState(1), CAN_NOT_OPEN) << "the second one needs 38";
    WinStars(100);
    for (int box = 2; box <= 3; ++box) {
        EXPECT_TRUE(Riddles().OpenBox(1));
        Riddles().ImmediateGetReward(1);
        EXPECT_TRUE(Riddles().GetReward(1));
    }
    EXPECT_EQ(Riddles().GetLevelState(1), EMPTY);
    EXPECT_EQ(Riddles().GetTotalStar(1), 46);
}

// The board in the middle has lost its star.
TEST_F(RiddlesTest, ABoardWithoutAStarIsTheNextOne) {
    Solve(1);
    LocalUser::Current.RiddleStars.Set(1, 0);
    EXPECT_EQ(Riddles().GetLevelState(1), LOCKED);
    EXPECT_EQ(Riddles().BoardsSolved(1), 1);
    EXPECT_EQ(Riddles().GetFTUEStage(), 1);
}

TEST_F(RiddlesTest, AFewerStarsTakeNothing) {
    Solve(2);
    RiddleManager::CurSubLevel = 2;
    EXPECT_EQ(RiddleManager::GetCurrentRiddleId(), 5);
    Riddles().PassCurrentSubLevel(1, 2000);
    EXPECT_EQ(Riddles().GetStars(2), 9);
    EXPECT_EQ(LocalUser::Current.RiddleScores[4], 2000);
}

TEST_F(RiddlesTest, ThePriceFollowsTheHours) {
    WinStars(200);
    Solve(1);
    Riddles().OpenBox(1);
    const std::tuple<int, int, int> prices[] = {{1, 0, 4},   {6, 0, 24},   {24, 0, 96},
                                                {24, 1, 98}, {96, 0, 240}, {96, 1, 241}};
    for (const auto& [hours, seconds, price] : prices) {
        CapsConfig::RiddleBoxOpenTime = {hours + (seconds > 0 ? 1 : 0)};
        Riddles().OpenBox(1);
        if (seconds > 0) Pass(Hour - seconds);
        EXPECT_EQ(Riddles().GetImmediateOpenGold(1), price) << hours << ":" << seconds;
        if (seconds > 0) Pass(seconds - Hour);
    }
}

TEST_F(RiddlesTest, AClockThatIsPutBackTakesNothing) {
    WinStars(200);
    Solve(1);
    Pass(365 * 24 * Hour);
    Riddles().OpenBox(1);
    Pass(-365 * 24 * Hour);
    EXPECT_EQ(Restart().GetCountDownLeftTime(1), Hour) << "it begins now";
    Riddles().ImmediateGetReward(1);
    Pass(-24 * Hour);
    EXPECT_EQ(Restart().GetLevelState(1), CAN_GET) << "it was paid";
}

TEST_F(RiddlesTest, AnotherDeviceTakesTheOpeningBox) {
    WinStars(200);
    Solve(1);
    Riddles().OpenBox(1);
    Pass(2 * Hour);
    LocalUser::Current.RiddleRewardProgress.Set(0, 1);  // as the merge brings it
    EXPECT_EQ(Riddles().GetLevelState(1), CAN_OPEN) << "the next one has still its hours";
    EXPECT_FALSE(Riddles().GetReward(1));
}

TEST_F(RiddlesTest, AFriendWhoWasAskedHelpsOnce) {
    WinStars(200);
    Solve(1);
    CapsConfig::RiddleBoxOpenTime = {5, 5, 5};
    EXPECT_FALSE(Riddles().CanAskFriendReduceTime(1)) << "nothing opens yet";
    Riddles().OpenBox(1);
    Riddles().AddAskedHelpFriends(1, "ann");
    Riddles().AddAskedHelpFriends(1, "bob");
    EXPECT_EQ(LocalUser::Current.RiddleAskedHelpFriends.Get(), "10|ann,10|bob,");
    EXPECT_FALSE(Riddles().FriendReduceTime(1, 0, "eve"));
    EXPECT_FALSE(Riddles().FriendReduceTime(1, 1, "ann")) << "it was about another box";
    EXPECT_TRUE(Restart().FriendReduceTime(1, 0, "ann"));
    EXPECT_EQ(Riddles().GetCountDownLeftTime(1), 4 * Hour);
    EXPECT_FALSE(Riddles().FriendReduceTime(1, 0, "ann"));
    EXPECT_FALSE(Riddles().FriendReduceTime(1, 0, "bob")) << "the first box takes one";
    EXPECT_EQ(Riddles().GetRecievedHelpFriends(1), RiddleManager::FriendIds{"ann"});
}

// The back end may send a table that is shorter.
TEST_F(RiddlesTest, ABoxWithoutARuleTakesNoHelp) {
    const engine::TemporaryFolder folder;
    engine::Files::Write(folder / "BoxStageRule.txt", "// none");
    engine::Resources::RemoveFolders();
    engine::Resources::AddFolder(folder.Path(), "Config/");
    ResourceManager::AddTextFolders(engine::InProject("assets"));
    Restart();
    WinStars(200);
    Solve(1);
    ASSERT_TRUE(Riddles().OpenBox(1));
    EXPECT_FALSE(Riddles().CanAskFriendReduceTime(1));
}

TEST_F(RiddlesTest, EveryShippedBoardBelongsToARiddle) {
    const std::filesystem::directory_iterator levels(engine::InProject("assets/levels"));
    const auto boards = std::ranges::count_if(
        levels, [](const auto& file) { return file.path().stem().string().starts_with("RiddleLevel"); });
    EXPECT_EQ(boards, RiddleManager::LEVEL_NUM * std::ssize(RiddleTables::Riddles()));
}

// The board of a level, between this game and others at a real back end.
#include "cloud/OnlineGame.h"
#include "server/Backend.h"
#include "social/LevelBoards.h"

namespace {

constexpr int StarUnit = CloudLevelData::StarUnit, BoardLevel = 7;

class LevelBoardTest : public testing::Test {
protected:
    LevelBoardTest() {
        EXPECT_TRUE(Game.LogIn());
        me = Game.login->CurrentUser()->UserId();
    }

    void Win(int points, int stars) {
        LocalUser::Current.StageScores.Set(BoardLevel - 1, points);
        LocalUser::Current.StageStars.Set(BoardLevel - 1, stars);
    }
    // Whether the player has nothing left to send.
    bool Upload(int points, int stars) {
        std::vector<bool> ends;
        Boards.UploadLevelData(BoardLevel, points, stars, "",
                               engine::Free([&](bool isSaved) { ends.push_back(isSaved); }));
        EXPECT_TRUE(Game.Until([&] { return !ends.empty(); }));
        EXPECT_EQ(ends.size(), 1);
        return ends[0];
    }
    // A minute later. Empty where no answer came.
    LevelBoards::Board Look() {
        Game.profile.Pass(61);
        std::optional<LevelBoards::Board> found;
        Boards.GetLevelScoreData(BoardLevel, "", engine::Free([&](const LevelBoards::Board& board) { found = board; }),
                                 engine::Free([&] { found.emplace(); }));
        EXPECT_TRUE(Game.Until([&] { return found.has_value(); }));
        return *found;
    }

    Backend Server;
    OnlineGame Game{Server.Address()};
    LevelBoards Boards;
    std::string me;
};

}  // namespace

TEST_F(LevelBoardTest, TheBestResultStandsThereWhateverWasLost) {
    EXPECT_TRUE(Upload(1'000'001, 3));
    EXPECT_TRUE(Look().empty());

    // What was won without a network goes up when the player looks at the board.
    engine::HttpLine cut;
    cut.IsCut = true;
    engine::Http::SetLine(cut);
    Win(40'000, 2);
    EXPECT_FALSE(Upload(40'000, 2));
    EXPECT_TRUE(Look().empty());
    engine::Http::SetLine({});
    ASSERT_EQ(Look().size(), 1);
    EXPECT_EQ(Boards.Known(BoardLevel, "")[0].Score, 2 * StarUnit + 40'000);

    // More stars count more than points, and a worse result changes nothing.
    Win(35'000, 3);
    EXPECT_TRUE(Upload(35'000, 3));
    EXPECT_TRUE(Upload(90'000, 1));
    const LevelBoards::Board board = Look();
    ASSERT_EQ(board.size(), 1);
    EXPECT_EQ(board[0].Star, 3);
    EXPECT_EQ(board[0].Points(), 35'000);
    EXPECT_TRUE(Boards.Known(BoardLevel, "Riddle").empty());

    // The next run shows it before anybody answers.
    LevelBoards later;
    EXPECT_EQ(later.Known(BoardLevel, "").size(), 1);
}

// One seed and the same moves give one game, whenever they are made.
#include <random>

#include "engine/base/Place.h"
#include "play/BoardTouches.h"
#include "play/LevelPrinter.h"
#include "play/LevelTest.h"

namespace {

class RepeatTest : public LevelTest {
protected:
    // Everything that the player sees after each move. The player waits so many frames before a move.
    std::string Play(const std::string& level, int seed, int wait) {
        std::ostringstream record;
        game.Start(Read(level), seed);
        LevelPrinter::PrintBoard(record, game.Logic.m_blockArea);
        while (game.LevelOutcome() == LevelRunner::Outcome::Running) {
            Frames(wait);
            if (!game.SwapByHint()) {
                ADD_FAILURE() << "stuck in " << level << " with seed " << seed;
                break;
            }
            LevelPrinter::PrintState(record, game);
            LevelPrinter::PrintBoard(record, game.Logic.m_blockArea);
        }
        return record.str();
    }
};

TEST_F(RepeatTest, EveryShippedLevel) {
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels"))) {
        const std::string level = file.path().stem();
        for (int seed = 1; seed <= 5; ++seed) {
            const std::string record = Play(level, seed, 0);
            ASSERT_EQ(record, Play(level, seed, 1 + seed % 7)) << level << " with seed " << seed;
            ASSERT_NE(record, Play(level, seed + 1, 0)) << level << " with seed " << seed;
        }
    }
}

// Drags all over the board, six a second, whatever moves there.
TEST_F(RepeatTest, TheFrameRateChangesNothing) {
    constexpr int DragsPerSecond = 6, Drags = 240;
    const auto centre = [](Position cell) {
        return engine::Vector2(BoardGeometry::GetXPos(cell), 1136 - BoardGeometry::GetYPos(cell));
    };
    const auto play = [&](const std::string& level, int framesPerSecond) {
        std::minstd_rand random(1);
        const auto draw = [&](int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); };
        std::ostringstream record;
        game.SetFrameRate(framesPerSecond);
        game.Start(Read(level), 1);
        game.Logic.ClearGame();
        game.Logic.Init(1);
        game.Logic.PlayStartEffect();
        for (int i = 0; i < Drags && game.LevelOutcome() == LevelRunner::Outcome::Running; ++i) {
            const Position from{draw(9), draw(9)};
            const Position to = BoardGeometry::GoTo(from, static_cast<TDirection>(draw(4)));
            game.Logic.Touches->OnTouchBegin(0, centre(from));
            game.Logic.Touches->OnTouchMove(0, centre(to));
            game.Logic.Touches->OnTouchEnd(0, centre(to));
            Frames(framesPerSecond / DragsPerSecond);
            LevelPrinter::PrintState(record, game);
            LevelPrinter::PrintBoard(record, game.Logic.m_blockArea);
        }
        return record.str();
    };
    for (const std::string level : {"Level5", "Level10", "Level15", "Level20"}) {
        const std::string record = play(level, 60);
        for (const int framesPerSecond : {30, 90, 144})
            EXPECT_EQ(play(level, framesPerSecond), record) << level << " at " << framesPerSecond;
    }
}

TEST_F(RepeatTest, OpeningBoardsHaveAMoveAndNoLine) {
    for (int seed = 1; seed <= 200; ++seed) {
        auto level = Draw(CalmBoard);
        level->UseColorArray = 0;
        level->ColorCount = 4 + seed % 3;
        Target(*level, TBlockColor::Red, 99);
        game.Start(level, seed);
        EXPECT_EQ(game.LastEvents().Points, 0) << "seed " << seed;
        EXPECT_FALSE(game.LastEvents().Shuffled) << "seed " << seed;
    }
}

}  // namespace

// One seed and the same moves give one game, whenever they are made.
#include "leveldata/CapsConfig.h"
#include "play/LevelPrinter.h"
#include "play/LevelTest.h"

namespace {

class RepeatTest : public LevelTest {
protected:
    // Everything that the player sees after each move. The player waits so many frames before a move.
    std::string Play(int levelNumber, int seed, int wait) {
        std::ostringstream record;
        game.Start(Shipped(levelNumber), seed);
        LevelPrinter::PrintBoard(record, game.Logic.m_blockArea);
        while (game.LevelOutcome() == LevelRunner::Outcome::Running) {
            Frames(wait);
            if (!game.SwapByHint()) {
                ADD_FAILURE() << "stuck in level " << levelNumber << " with seed " << seed;
                break;
            }
            LevelPrinter::PrintState(record, game);
            LevelPrinter::PrintBoard(record, game.Logic.m_blockArea);
        }
        return record.str();
    }
};

TEST_F(RepeatTest, EveryShippedLevel) {
    for (int level = 1; level <= 60; ++level) {
        const std::string record = Play(level, level, 0);
        ASSERT_EQ(record, Play(level, level, 1 + level % 7)) << "level " << level;
        ASSERT_NE(record, Play(level, level + 1, 0)) << "level " << level;
    }
}

TEST_F(RepeatTest, OpeningBoardsHaveAMoveAndNoLine) {
    for (const int level : {1, 12, 33, 47}) {
        for (int seed = 1; seed <= 50; ++seed) {
            game.Start(Shipped(level), seed);
            EXPECT_EQ(game.LastEvents().Points, 0) << "level " << level << " seed " << seed;
            EXPECT_FALSE(game.LastEvents().Shuffled) << "level " << level << " seed " << seed;
        }
    }
}

}  // namespace

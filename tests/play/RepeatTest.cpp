// One seed and the same moves give one game, whenever they are made.
#include "leveldata/CapsConfig.h"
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
    int seed = 0;
    for (const auto& file : std::filesystem::directory_iterator(PROJECT_ROOT "/assets/levels")) {
        const std::string level = file.path().stem();
        for (int round = 0; round < 5; ++round) {
            const std::string record = Play(level, ++seed, 0);
            ASSERT_EQ(record, Play(level, seed, 1 + seed % 7)) << level << " with seed " << seed;
            ASSERT_NE(record, Play(level, seed + 1, 0)) << level << " with seed " << seed;
        }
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

// Which move the game hints at.
#include "play/LevelTest.h"
#include "play/MoveHints.h"

namespace {

TEST_F(LevelTest, HintsPreferWhatTheLevelAsksFor) {
    struct Case {
        const char* what;
        const char* rows;
        TBlockColor target;
        BoardMove move;
    };
    const Case cases[] = {
        {"a line of the target beats a longer one",
         R"(
            P P G P P B
            G Y P Y B G
            R R B R Y G
            B Y R P G Y
        )",
         TBlockColor::Red,
         {{2, 3}, {2, 2}}},
        {"without a target's line the longest one",
         R"(
            P P G P P B
            G Y P Y B G
            R R B R Y G
            B Y R P G Y
        )",
         TBlockColor::Stone,
         {{2, 1}, {2, 0}}},
        {"a colour bomb beside a target piece beats all",
         R"(
            P P G P P B
            G Y P Y B G
            R R B R Y G
            B Y R P W R
        )",
         TBlockColor::Red,
         {{5, 3}, {4, 3}}},
        {"two bombs of which one is a target",
         R"(
            P P G P P B
            G Y P Y B G
            R R B R Y G
            B Y R P Y| R*
        )",
         TBlockColor::Red,
         {{4, 3}, {5, 3}}},
    };
    for (const Case& test : cases) {
        auto level = Draw(test.rows);
        Target(*level, test.target, 99);
        game.Start(level, 1);
        ASSERT_TRUE(game.Logic.Hints->Help()) << test.what;
        const BoardMove move = game.Logic.HelpMove().value();
        EXPECT_EQ(move.from, test.move.from) << test.what;
        EXPECT_EQ(move.to, test.move.to) << test.what;
    }
}

TEST_F(LevelTest, ManySpecialsMissedTellThatTheLevelIsHard) {
    auto level = Draw(R"(
        P P G P P B
        G Y P Y B G
        R R B C Y G
        B Y R P G Y
    )");
    Target(*level, TBlockColor::Stone, 99);
    game.Start(level, 1);
    game.Logic.RuntimeStatistics().missBombStepCount = 3;
    // The hint is the line of five.
    ASSERT_TRUE(game.Swap({2, 3}, {2, 2}));
    EXPECT_EQ(std::ranges::count(player.signals, HardScores::MissBomb), 1);
}

TEST_F(LevelTest, TheSearchLeavesTheBoardAsItIs) {
    auto level = Draw(CalmBoard);
    Target(*level, TBlockColor::Red, 99);
    game.Start(level, 1);
    const auto pieces = game.Logic.m_blockArea.m_blocks;
    game.Logic.Hints->Help();
    EXPECT_EQ(game.Logic.m_blockArea.m_blocks, pieces);
}

}  // namespace

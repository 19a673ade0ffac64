// The bot that plays levels for their designers.
#include "board/MatchSearch.h"
#include "play/LevelBot.h"
#include "play/LevelTest.h"

namespace {

class BotTest : public LevelTest {
protected:
    // How many of so many bots begin with this swap, in either direction.
    int Choices(const BoardMove& move, int bots) {
        int count = 0;
        for (int seed = 1; seed <= bots; ++seed) {
            const BoardMove chosen = LevelBot(game.Logic, seed).ChooseMove();
            count += (chosen.from == move.from && chosen.to == move.to) ||
                     (chosen.from == move.to && chosen.to == move.from);
        }
        return count;
    }
};

// There are two moves. Half of the bots would make either if they saw no difference; five in eight make the better one,
// since a bot may miss it.
TEST_F(BotTest, MakesTheMoveThatHelpsTheTargets) {
    constexpr int Bots = 400;
    constexpr const char* Board = R"(
        P G B Y P G B
        G B Y P G B Y
        B Y P G B Y P
        Y P G R Y P G
        P G R B R G B
        G B P P B P Y
    )";
    const BoardMove reds{{3, 3}, {3, 4}};
    const BoardMove purples{{4, 5}, {5, 5}};
    for (const auto& [color, better, other] :
         {std::tuple{TBlockColor::Red, reds, purples}, std::tuple{TBlockColor::Purple, purples, reds}}) {
        auto level = Draw(Board);
        Target(*level, color, 9);
        game.Start(level, 1);
        EXPECT_GT(Choices(better, Bots), Bots * 0.55);
        EXPECT_GT(Choices(other, Bots), 0);
    }
}

TEST_F(BotTest, PlaysAShippedLevelBetterThanChance) {
    const auto winsOf = [this](const std::function<BoardMove(LevelBot&)>& choose) {
        int wins = 0;
        for (int seed = 1; seed <= 20; ++seed) {
            game.Start(Read("Level8"), seed);
            LevelBot bot(game.Logic, seed);
            while (game.LevelOutcome() == LevelRunner::Outcome::Running) {
                const BoardMove move = choose(bot);
                if (!game.Swap(move.from, move.to)) return -1;
            }
            wins += game.LevelOutcome() == LevelRunner::Outcome::Won;
        }
        return wins;
    };
    const auto first = [this](LevelBot&) {
        std::array<BoardMove, 1> moves;
        game.Logic.m_blockArea.Search->FindMoves(moves);
        return moves[0];
    };
    EXPECT_GT(winsOf([](LevelBot& bot) { return bot.ChooseMove(); }), 2 * winsOf(first));
}

}  // namespace

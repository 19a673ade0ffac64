#include "play/LevelBot.h"

#include "board/MatchSearch.h"
#include "play/BoardWorth.h"

LevelBot::LevelBot(GameLogic& level, int seed)
    : m_level(level), m_board(level.View()), m_random(static_cast<uint32_t>(seed)) {}

BoardMove LevelBot::ChooseMove() {
    std::array<BoardMove, 2 * BoardCellCount> moves;
    const int count = m_level.m_blockArea.Search->FindMoves(moves);
    if (count == 0) throw engine::Error("the board has no move");

    // Who notices none finds one in the end.
    BoardMove best = moves[m_random() % count];
    std::optional<double> bestWorth;
    for (int i = 0; i < count; ++i) {
        if (!Notices()) continue;
        const double worth = Try(moves[i]);
        if (bestWorth && worth <= *bestWorth) continue;
        best = moves[i];
        bestWorth = worth;
    }
    return best;
}

double LevelBot::Try(const BoardMove& move) {
    m_board.AICopyArea(m_level.m_blockArea);
    m_board.m_gameSeed.SetSeed(static_cast<int>(m_random() >> 1));
    m_board.ExchangeBlock(move.from, move.to);
    m_board.ProcessExchange(move.from, move.to);
    m_board.RunToRest(m_level.Now());
    return BoardWorth::Rate(m_level, m_board);
}

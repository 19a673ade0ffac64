// A player with eyes, so that designers see how a level plays. Of the moves that there are it notices about every
// second one. It tries those on a board of its own, where other pieces fall than in the level, and makes the one that
// brings the targets nearest.
#pragma once

#include <random>

#include "board/AIBlockArea.h"
#include "play/GameLogic.h"

class LevelBot {
public:
    // The same seed and the same level give the same game.
    LevelBot(GameLogic& level, int seed);

    // For a board at rest, which has a move.
    BoardMove ChooseMove();

private:
    bool Notices() { return m_random() % 2 == 0; }
    // What the board would be worth after the move.
    double Try(const BoardMove& move);

    GameLogic& m_level;
    AIBlockArea m_board;
    std::minstd_rand m_random;
};

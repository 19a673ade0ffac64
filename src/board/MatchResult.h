// What a search through the board finds: matches and moves.
#pragma once

#include <array>

#include "core/PuzzleEnums.h"
#include "leveldata/Position.h"

// The cells of a match, the one it was looked for from first.
using MatchCells = std::array<Position, 20>;

// What a match looks like from that cell.
struct MatchResult {
    TSpecialBlock genSpecial = TSpecialBlock::Normal;  // the special it makes
    Position posToGenSpecial = Position::UnAvailablePos;
    int maxCountInSameDir = 1;  // the longest run
    int sameColorCount = 1;     // cells of the match
    int scoreKItem = 4;
};

// A swap of two neighbours.
struct BoardMove {
    Position from;
    Position to;
};

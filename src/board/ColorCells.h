// The cells of each colour on a board that stands still. A search through the whole board asks here first: most of its
// cells and swaps have no line to offer, and only where there may be one does it look closely.
#pragma once

#include <array>

#include "board/CellSet.h"
#include "core/PuzzleEnums.h"

class GameArea;

class ColorCells {
public:
    explicit ColorCells(const GameArea& board);

    // False when no match stands anywhere on the board.
    bool MayHaveMatch() const;
    // False when the swap of two neighbours makes none.
    bool MayMatch(Position cell, Position neighbour) const;

private:
    bool MayMatchAt(Position to, Position from) const;

    const GameArea& m_board;
    std::array<CellSet, ToNumber(TBlockColor::NotInUse) + 1> m_cells;
};

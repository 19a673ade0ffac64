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
    // False when the piece makes none in the place of its neighbour.
    bool MayMatch(Position piece, Position neighbour) const;

private:
    // How far a look around a cell goes. So many empty columns and rows lie before and after the board's.
    static constexpr int Sight = 2;
    using Columns = std::array<CellSet::Rows, BoardColumns + 2 * Sight>;

    static bool HasColor(TBlockColor color) { return color != TBlockColor::None && color <= TBlockColor::NotInUse; }

    const GameArea& m_board;
    std::array<Columns, ToNumber(TBlockColor::NotInUse) + 1> m_colors{};
};

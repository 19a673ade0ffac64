// The cells of each colour on a board that stands still. A search through the whole board asks here first: most of its
// cells and swaps have no line to offer, and only where there may be one does it look closely.
#pragma once

#include <array>

#include "board/CellSet.h"
#include "core/PuzzleEnums.h"

class BoardCells;

class ColorCells {
public:
    // The cells of a colour by column, with so many empty columns and rows before and after the board's.
    static constexpr int Sight = 2;
    using Columns = std::array<CellSet::Rows, BoardColumns + 2 * Sight>;

    explicit ColorCells(const BoardCells& board);

    const auto& ByColor() const { return m_colors; }
    // False when no match stands anywhere on the board.
    bool MayHaveMatch() const;

private:
    static bool HasColor(TBlockColor color) { return color != TBlockColor::None && color <= TBlockColor::NotInUse; }

    std::array<Columns, ToNumber(TBlockColor::NotInUse) + 1> m_colors{};
};

// The swaps of two neighbours that may make a match.
class SwapMatches {
public:
    explicit SwapMatches(const BoardCells& board);

    // False when the piece makes none in the place of its neighbour on that side.
    bool MayMatch(Position piece, TDirection side) const {
        constexpr int Sight = ColorCells::Sight;
        return (m_movers[ToNumber(side)][piece.x + Sight] >> (piece.y + Sight) & 1) != 0;
    }

private:
    // By side, the pieces that may match there.
    std::array<ColorCells::Columns, 4> m_movers{};
};

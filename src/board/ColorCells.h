// The cells of each colour on a board that stands still. A search through the whole board asks here first: most of its
// cells and swaps have no line to offer, and only where there may be one does it look closely.
#pragma once

#include <array>

#include "board/CellSet.h"
#include "core/PuzzleEnums.h"

class GameArea;

class ColorCells {
public:
    // The cells of a colour by column. So many empty columns and rows lie before and after the board's.
    static constexpr int Sight = 2;
    using Columns = std::array<CellSet::Rows, BoardColumns + 2 * Sight>;

    explicit ColorCells(const GameArea& board);

    static bool HasColor(TBlockColor color) { return color != TBlockColor::None && color <= TBlockColor::NotInUse; }
    const Columns& Of(int color) const { return m_colors[color]; }
    // False when no match stands anywhere on the board.
    bool MayHaveMatch() const;

private:
    std::array<Columns, ToNumber(TBlockColor::NotInUse) + 1> m_colors{};
};

// Where a piece that changes places with its neighbour may make a match.
class SwapMatches {
public:
    explicit SwapMatches(const GameArea& board);

    // False when the piece makes none in the place of its neighbour.
    bool MayMatch(Position piece, Position neighbour) const;

private:
    // The cells of a column where a piece makes a match, by the side from which it comes.
    struct Arrivals {
        CellSet::Rows fromAbove = 0;
        CellSet::Rows fromBelow = 0;
        CellSet::Rows fromLeft = 0;
        CellSet::Rows fromRight = 0;
    };

    const GameArea& m_board;
    std::array<std::array<Arrivals, BoardColumns>, ToNumber(TBlockColor::NotInUse) + 1> m_arrivals{};
};

#include "board/ColorCells.h"

#include "board/BoardCells.h"

ColorCells::ColorCells(const BoardCells& board) {
    for (const Position cell : board.Pieces()) {
        const TBlockColor color = board.GetBlockColor(cell);
        if (HasColor(color)) m_colors[ToNumber(color)][cell.x + Sight] |= 1u << (cell.y + Sight);
    }
}

bool ColorCells::MayHaveMatch() const {
    for (const Columns& columns : m_colors) {
        for (int x = Sight; x < BoardColumns + Sight; ++x) {
            const CellSet::Rows rows = columns[x], pairs = rows & columns[x + 1];
            const bool isColumn = (rows & rows >> 1 & rows >> 2) != 0;
            const bool isRow = (pairs & columns[x + 2]) != 0;
            const bool isSquare = (pairs & pairs >> 1) != 0;
            if (isColumn || isRow || isSquare) return true;
        }
    }
    return false;
}

SwapMatches::SwapMatches(const BoardCells& board) {
    using enum TDirection;
    const ColorCells colors(board);
    for (const ColorCells::Columns& columns : colors.ByColor()) {
        for (int x = ColorCells::Sight; x < BoardColumns + ColorCells::Sight; ++x) {
            // All cells of the column at once: what lies beside, above and below each.
            const CellSet::Rows own = columns[x], left = columns[x - 1], right = columns[x + 1];
            const CellSet::Rows above = own << 1, below = own >> 1;
            const CellSet::Rows twoAbove = above & above << 1, twoBelow = below & below >> 1;
            const CellSet::Rows twoLeft = left & columns[x - 2], twoRight = right & columns[x + 2];
            const CellSet::Rows inColumn = twoAbove | (above & below) | twoBelow;
            const CellSet::Rows inRow = twoLeft | (left & right) | twoRight;
            const CellSet::Rows aboveLeft = left & left << 1 & above, belowLeft = left & left >> 1 & below;
            const CellSet::Rows aboveRight = right & right << 1 & above, belowRight = right & right >> 1 & below;

            // The piece leaves a gap on the side from which it comes. Its neighbour has another colour.
            const auto add = [&](TDirection way, int from, CellSet::Rows pieces) {
                m_movers[ToNumber(way)][from] |= pieces & columns[from];
            };
            add(EDir_Right, x - 1, ~own & (inColumn | twoRight | aboveRight | belowRight));
            add(EDir_Left, x + 1, ~own & (inColumn | twoLeft | aboveLeft | belowLeft));
            add(EDir_Down, x, (~own & (inRow | twoBelow | belowLeft | belowRight)) >> 1);
            add(EDir_Up, x, (~own & (inRow | twoAbove | aboveLeft | aboveRight)) << 1);
        }
    }
}

#include "board/ColorCells.h"

#include "board/GameArea.h"

ColorCells::ColorCells(const GameArea& board) {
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

SwapMatches::SwapMatches(const GameArea& board) : m_board(board) {
    const ColorCells colors(board);
    for (size_t color = 0; color < m_arrivals.size(); ++color) {
        const ColorCells::Columns& columns = colors.Of(static_cast<int>(color));
        for (int x = 0; x < BoardColumns; ++x) {
            // All cells of the column at once: what lies beside, above and below each.
            const CellSet::Rows* const column = &columns[x + ColorCells::Sight];
            const CellSet::Rows own = column[0], left = column[-1], right = column[1];
            const CellSet::Rows above = own << 1, below = own >> 1;
            const CellSet::Rows twoAbove = above & above << 1, twoBelow = below & below >> 1;
            const CellSet::Rows twoLeft = left & column[-2], twoRight = right & column[2];
            const CellSet::Rows inColumn = twoAbove | (above & below) | twoBelow;
            const CellSet::Rows inRow = twoLeft | (left & right) | twoRight;
            const auto square = [](CellSet::Rows beside, CellSet::Rows corner, CellSet::Rows over) {
                return beside & corner & over;
            };
            const CellSet::Rows aboveLeft = square(left, left << 1, above), belowLeft = square(left, left >> 1, below);
            const CellSet::Rows aboveRight = square(right, right << 1, above),
                                belowRight = square(right, right >> 1, below);
            // The piece leaves a gap on the side from which it comes. Its neighbour has another colour.
            const auto arrivals = [own](CellSet::Rows rows) { return (rows & ~own) >> ColorCells::Sight; };
            m_arrivals[color][x] = {
                .fromAbove = arrivals(twoBelow | inRow | belowLeft | belowRight),
                .fromBelow = arrivals(twoAbove | inRow | aboveLeft | aboveRight),
                .fromLeft = arrivals(inColumn | twoRight | aboveRight | belowRight),
                .fromRight = arrivals(inColumn | twoLeft | aboveLeft | belowLeft),
            };
        }
    }
}

bool SwapMatches::MayMatch(Position piece, Position neighbour) const {
    const TBlockColor color = m_board.GetBlockColor(piece);
    if (!ColorCells::HasColor(color)) return false;
    const Arrivals& arrivals = m_arrivals[ToNumber(color)][neighbour.x];
    const CellSet::Rows rows = piece.y < neighbour.y   ? arrivals.fromAbove
                               : piece.y > neighbour.y ? arrivals.fromBelow
                               : piece.x < neighbour.x ? arrivals.fromLeft
                                                       : arrivals.fromRight;
    return (rows >> neighbour.y & 1) != 0;
}

#include "board/ColorCells.h"

#include "board/GameArea.h"

ColorCells::ColorCells(const GameArea& board) : m_board(board) {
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

bool ColorCells::MayMatch(Position piece, Position neighbour) const {
    const TBlockColor color = m_board.GetBlockColor(piece);
    if (!HasColor(color) || color == m_board.GetBlockColor(neighbour)) return false;

    // Of the columns around the new place, the rows from two above it to two below it; without the piece itself.
    constexpr CellSet::Rows Above = 0b00010, Level = 0b00100, Below = 0b01000;
    const Columns& columns = m_colors[ToNumber(color)];
    const auto rowsBeside = [&](int steps) { return columns[neighbour.x + Sight + steps] >> neighbour.y; };
    CellSet::Rows own = rowsBeside(0), left = rowsBeside(-1), right = rowsBeside(1);
    if (piece.x == neighbour.x)
        own &= piece.y < neighbour.y ? ~Above : ~Below;
    else
        (piece.x < neighbour.x ? left : right) &= ~Level;

    const auto has = [](CellSet::Rows rows, CellSet::Rows wanted) { return (rows & wanted) == wanted; };
    if (has(own, 0b00011) || has(own, 0b01010) || has(own, 0b11000)) return true;
    if (has(left & (right | rowsBeside(-2)), Level) || has(right & rowsBeside(2), Level)) return true;
    const auto isSquare = [&](CellSet::Rows row) {
        return has(own, row) && (has(left, row | Level) || has(right, row | Level));
    };
    return isSquare(Above) || isSquare(Below);
}

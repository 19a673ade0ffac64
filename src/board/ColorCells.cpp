#include "board/ColorCells.h"

#include "board/GameArea.h"

ColorCells::ColorCells(const GameArea& board) : m_board(board) {
    for (const Position cell : board.Pieces()) {
        const TBlockColor color = board.GetBlockColor(cell);
        if (color != TBlockColor::None && color <= TBlockColor::NotInUse) m_cells[ToNumber(color)].Put(cell, true);
    }
}

bool ColorCells::MayHaveMatch() const {
    for (const CellSet& cells : m_cells) {
        CellSet::Rows left = 0, leftmost = 0;
        for (int x = 0; x < BoardColumns; ++x) {
            const CellSet::Rows rows = cells.In(x), pairs = rows & left;
            if ((rows & rows >> 1 & rows >> 2) != 0 || (pairs & leftmost) != 0 || (pairs & pairs >> 1) != 0)
                return true;
            leftmost = std::exchange(left, rows);
        }
    }
    return false;
}

bool ColorCells::MayMatch(Position cell, Position neighbour) const {
    if (m_board.GetBlockColor(cell) == m_board.GetBlockColor(neighbour)) return false;
    return MayMatchAt(cell, neighbour) || MayMatchAt(neighbour, cell);
}

// For the piece that comes from next door.
bool ColorCells::MayMatchAt(Position to, Position from) const {
    const TBlockColor color = m_board.GetBlockColor(from);
    if (color == TBlockColor::None || color > TBlockColor::NotInUse) return false;
    CellSet cells = m_cells[ToNumber(color)];
    cells.Put(from, false);

    // Of a column, the rows from two above the cell to two below it.
    const auto rowsBeside = [&](int steps) {
        const int x = to.x + steps;
        return x < 0 || x >= BoardColumns ? 0 : cells.In(x) << 2 >> to.y;
    };
    constexpr CellSet::Rows Above = 0b00010, Level = 0b00100, Below = 0b01000;
    const CellSet::Rows own = rowsBeside(0), left = rowsBeside(-1), right = rowsBeside(1);
    const auto isRun = [](CellSet::Rows rows, CellSet::Rows run) { return (rows & run) == run; };
    if (isRun(own, 0b00011) || isRun(own, 0b01010) || isRun(own, 0b11000)) return true;
    if ((left & right & Level) != 0 || (left & rowsBeside(-2) & Level) != 0 || (right & rowsBeside(2) & Level) != 0)
        return true;
    const auto isSquare = [&](CellSet::Rows row) {
        return (own & row) != 0 && (isRun(left, row | Level) || isRun(right, row | Level));
    };
    return isSquare(Above) || isSquare(Below);
}

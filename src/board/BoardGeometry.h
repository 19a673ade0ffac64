// Where the cells of the running level lie: the used rectangle, the neighbours of a cell, the size and place of a cell
// on the screen. The level controller inherits it and sets it for every level; both boards and the screen read it.
#pragma once

#include "board/InlineList.h"
#include "core/PuzzleEnums.h"
#include "leveldata/Position.h"

class StageData;

// Room for every cell of the board.
constexpr int BoardCellCount = BoardColumns * BoardRows;
using PositionList = InlineList<Position, BoardCellCount>;

// The cells of a rectangle, both corners included, in the order of every scan: column by column from the left, each
// from the top. Rules that draw random numbers depend on this order.
class CellRange {
public:
    constexpr CellRange(Position first, Position last) : m_first(first), m_last(last) {}

    class Iterator {
    public:
        constexpr Iterator(Position cell, int top, int bottom) : m_cell(cell), m_top(top), m_bottom(bottom) {}
        constexpr Position operator*() const { return m_cell; }
        constexpr Iterator& operator++() {
            if (++m_cell.y > m_bottom) m_cell = {m_cell.x + 1, m_top};
            return *this;
        }
        constexpr bool operator!=(const Iterator& end) const { return m_cell.x != end.m_cell.x; }

    private:
        Position m_cell;
        int m_top;
        int m_bottom;
    };

    constexpr Iterator begin() const { return {m_first, m_first.y, m_last.y}; }
    constexpr Iterator end() const {
        const int columns = m_last.y < m_first.y ? 0 : m_last.x + 1 - m_first.x;
        return {{m_first.x + (columns > 0 ? columns : 0), m_first.y}, m_first.y, m_last.y};
    }

private:
    Position m_first;
    Position m_last;
};

struct BoardGeometry {
    static constexpr int TotalColorCount = 6;
    static constexpr int BlockCountX = BoardColumns;
    static constexpr int BlockCountY = BoardRows;

    // In board units, which are the pixels of the design's screen.
    static constexpr float BLOCKWIDTH = 68;
    static constexpr float BLOCKHEIGHT = 68;
    static constexpr float BLOCKWIDTHHALF = BLOCKWIDTH / 2;
    static constexpr float BLOCKHEIGHTHALF = BLOCKHEIGHT / 2;
    static inline float gameAreaX = 16;
    static inline float gameAreaY = 90;
    static constexpr int baseGameAreaY = 80;

    // The used rectangle of the running level, both ends included.
    static inline int BlockXStart = 0;
    static inline int BlockXEnd = 0;
    static inline int BlockYStart = 0;
    static inline int BlockYEnd = 0;
    static inline int BlockAreaWidth = 0;
    static inline int BlockAreaHeight = 0;

    // Makes the used rectangle the smallest that holds every cell of the level. Width and height stay.
    static void FitBounds(const StageData& level);
    // Width and height of the used rectangle as it is now.
    static void MeasureBounds();

    static CellRange UsedCells() { return {{BlockXStart, BlockYStart}, {BlockXEnd, BlockYEnd}}; }
    static constexpr CellRange AllCells() { return {{0, 0}, {BlockCountX - 1, BlockCountY - 1}}; }
    static bool IsUsed(Position cell) {
        return cell.x >= BlockXStart && cell.x <= BlockXEnd && cell.y >= BlockYStart && cell.y <= BlockYEnd;
    }

    // The cell so many steps away; it may lie off the board.
    static constexpr Position GoTo(Position pos, TDirection dir, int step = 1) {
        const Position way = Steps[ToNumber(dir)];
        return {pos.x + way.x * step, pos.y + way.y * step};
    }
    // The opposite of one of the four straight directions.
    static constexpr TDirection GetOtherDirection(TDirection dir) {
        return static_cast<TDirection>((ToNumber(dir) + 2) % 4);
    }
    // Steps from one cell to the other, along columns and rows.
    static constexpr int Distance(Position a, Position b) {
        const int dx = a.x < b.x ? b.x - a.x : a.x - b.x;
        const int dy = a.y < b.y ? b.y - a.y : a.y - b.y;
        return dx + dy;
    }
    static bool CheckTwoPosLinked(Position a, Position b);

    // The centre of a cell in board units; y grows downward.
    static float GetXPos(int x) { return BLOCKWIDTHHALF + gameAreaX + BLOCKWIDTH * x; }
    static float GetXPos(Position cell) { return GetXPos(cell.x); }
    static float GetYPos(int, int y) { return BLOCKHEIGHTHALF + gameAreaY + BLOCKHEIGHT * y; }
    static float GetYPos(Position cell) { return GetYPos(cell.x, cell.y); }

private:
    // By TDirection.
    static constexpr Position Steps[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
};

// The four neighbours of a cell are always asked in this order.
constexpr TDirection StraightDirections[] = {TDirection::EDir_Up, TDirection::EDir_Right, TDirection::EDir_Down,
                                             TDirection::EDir_Left};

/*
 * Derives the used rectangle from a level's cells, then its width and height, and tells which
 * cells count as linked.
 */
#include "board/BoardGeometry.h"

#include "leveldata/StageData.h"

void BoardGeometry::FitBounds(const StageData& level) {
    BlockXStart = BlockYStart = 999;
    BlockXEnd = BlockYEnd = -1;
    for (const Position cell : AllCells()) {
        if (level.GridData[cell.x][cell.y] == 0) continue;
        BlockXStart = std::min(BlockXStart, cell.x);
        BlockXEnd = std::max(BlockXEnd, cell.x);
        BlockYStart = std::min(BlockYStart, cell.y);
        BlockYEnd = std::max(BlockYEnd, cell.y);
    }
}

void BoardGeometry::MeasureBounds() {
    BlockAreaWidth = BlockXEnd - BlockXStart + 1;
    BlockAreaHeight = BlockYEnd - BlockYStart + 1;
}

// Beside the straight neighbours, one diagonal row counts: down from an even column, up from an
// odd one. So (2,3) and (3,4) are linked whichever comes first.
bool BoardGeometry::CheckTwoPosLinked(Position a, Position b) {
    const int dx = b.x - a.x;
    const int dy = b.y - a.y;
    if (std::abs(dx) + std::abs(dy) == 1) return true;
    return std::abs(dx) == 1 && dy == (a.x % 2 != 0 ? -1 : 1);
}

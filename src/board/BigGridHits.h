// Big grids are obstacles that cover several cells, take hits on any of them and leave the board as a whole.
// CellObstacles hands their hits on.
#pragma once

#include "board/BoardWorker.h"

class BigGridHits : private BoardWorker {
public:
    explicit BigGridHits(GameArea& board) : BoardWorker(board) {}

    // Answers whether the hit counted. One match hits a grid once, so a hit from beside says that it is one.
    bool HitBigGrid(Position pos, bool isFromBeside);

private:
    void RemoveBigGrid(Position pos, bool bDropDown, float delay);
    void TearDownBigGrid(Position pos, Position origin, bool bDropDown);
};

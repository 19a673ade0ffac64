// Hits on what lies in a cell, under or around its piece: jelly, stones, cages, boxes and so on. The rules of hits and
// blasts call it, and the items that the player aims.
#pragma once

#include <optional>

#include "board/BoardWorker.h"

enum class GridFlag : int64_t;

class CellObstacles : private BoardWorker {
public:
    explicit CellObstacles(GameArea& board) : BoardWorker(board) {}

    // One hit on the obstacle that lies on a cell. Answers whether that changed anything; none where there is nothing
    // to hit. A flower takes a match only in the colours of its petals.
    std::optional<bool> HitObstacle(Position pos, TBlockColor color, bool isFromBeside);
    void HitJelly(Position pos);
    // The piece survives the hit that opens its cage, as if it had taken none. A cage without a piece stays.
    void HitCage(Position pos);
    // A key was eaten: every treasure box needs one less.
    void HitTreasureBox();
    // A plain piece was eaten on the cell; it turns into a flying bomb while the cell can make one.
    void HitFishBirth(Position pos);

private:
    void AskForDropWhenStill();
    void OpenCell(Position p, GridFlag obstacle);
    bool HitJetBottle(int x, int y);
    void HitChocolate(Position pos);
    void HitStone(Position pos);
    void HitCollectBox(Position pos);
    void ClearKeys();
    void CloseFishBirth(Position pos);
};

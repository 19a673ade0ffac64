// Hits on the pieces that are obstacles themselves: viruses, boxes, syrup, bees, flames. BoardHits calls it when one
// was hit, or its eat is over.
#pragma once

#include "board/BoardWorker.h"

class LogicBlock;

class PieceObstacles : private BoardWorker {
public:
    explicit PieceObstacles(GameArea& board) : BoardWorker(board) {}

    // One hit on a piece that stays, or leaves without colour.
    void HitObstaclePiece(const LogicBlock& block, Position p);
    void HitSuperVirus(Position pos);
    void HitSyrup(Position pos, float dely);
    // The box was eaten: its item is the player's.
    void HitRandomItemBox(Position pos);

    // The eat of one that only changes is over: the virus is gone, and the piece under it comes back;
    void HitVirus(Position pos);
    // it stays, dazed, and splits at the next turn;
    void HitFissionVirus(Position pos);
    // what is in the box is drawn.
    void HitRandomBox(Position pos);

private:
    void HitWenXiang(Position pos);
    void HitBee(int x, int y);
    void HitFlame(Position pos);
    int DrawBoxOutcome();
    void GenRandomBox(LogicBlock& block, Position p);
};

// The life of a hit: what a cell and its piece make of it, the change of the cell when its time has come, the splash
// onto the cells beside it, and the eat of the piece. Whatever clears or hits a cell goes through EatBlock.
#pragma once

#include "board/BoardWorker.h"

class LogicBlock;
struct DelayProceedGrid;
struct EatHit;

class BoardHits : private BoardWorker {
public:
    explicit BoardHits(GameArea& board) : BoardWorker(board) {}

    void EatBlock(Position position, const EatHit& hit);
    // The cell beside each other one is hit, too. The change is that of the cell itself.
    void EatAround(int x, int y, const DelayProceedGrid& grid);
    // Collects the nut on the cell.
    void EatNut(int x, int y);

    // In each step: the changes of cells that are due, and the pieces that are being eaten.
    void ProcessDelayProcessGrid();
    void ProcessEatUpdate();

private:
    // What a hit on a cell reaches.
    enum class HitTarget { Nothing, Cell, Piece };
    // What became of a hit on a neighbour's obstacle.
    enum class Splash { Taken, Passed };

    HitTarget TargetOfHit(Position p) const;
    bool HitToEatBlock(LogicBlock& block);

    void AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block);
    void ProcessEatChanges(const DelayProceedGrid& processGrid);
    bool HitCellObstacle(Position p);
    void HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid);

    Splash SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten);
    void SplashPiece(Position p);

    void FinishEat(const LogicBlock& block, Position p);
    void ChangeEatenPiece(TSpecialBlock special, Position p);
};

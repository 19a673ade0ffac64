// What specials do when they go off, and the other ways to hit many cells at once. BoardHits sets them off, a swap of
// two specials combines them, and obstacle turns send blasts of their own.
#pragma once

#include "board/BoardWorker.h"

class LogicBlock;
enum class LineSweep;

class BoardBlasts : private BoardWorker {
public:
    explicit BoardBlasts(GameArea& board) : BoardWorker(board) {}

    // A piece that is eaten goes off, if it is a special.
    void Detonate(LogicBlock& block, Position position, float delay, bool onlyChangeGridOnce, bool firstEat);

    // The rays of a line bomb or an X bomb.
    void EatRays(TSpecialBlock special, TBlockColor color, Position from, float delay, bool onlyChangeGridOnce);
    // Rays to all eight sides.
    void BigXBomb(TBlockColor color, Position pos, bool onlyChangeGridOnce);
    // The row, the column or both; with `extraEat` three wide.
    void EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                       LineSweep lines);
    // Every cell within so many steps. The impact range draws only.
    void BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce);
    // Flashes the cells within a blast and pushes the pieces around it.
    void BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash);
    // Brings the cell's obstacle down to its last layer at once; the delayed hit then clears it with the piece.
    void ProcessExplosive(Position position, float dealy);

private:
    void EatDirLine(TBlockColor color, Position startPos, float startDelay, float intervalTime, TDirection dir,
                    bool onlyChangeGridOnce);
    bool IsSparedByEffect(const LogicBlock& block) const;
    void AbsorbRay(LogicBlock& block, Position cell, float time);
    void ShowRayHit(Position cell, TBlockColor color, float flashDelay, float pushDelay);
    void WipeColor(TBlockColor color, Position startPos, float delay);
    TBlockColor MostFrequentColor() const;
};

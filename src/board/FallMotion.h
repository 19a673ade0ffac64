// How falling pieces move. The grid holds a piece in the cell it falls to from the moment the fall begins; where it is
// on its way follows from the time that has passed since. The board calls it in each step, the screen in each frame.
#pragma once

#include "board/BoardWorker.h"

class LogicBlock;

class FallMotion : private BoardWorker {
public:
    explicit FallMotion(GameArea& board) : BoardWorker(board) {}

    // Between two pieces born in the same column, in seconds: the first one falls far enough to make room.
    static float BirthInterval();

    // Moves the falling pieces on to the board's time. Those that reach their cells are ready to land.
    void ProcessDropDownMove();
    // Puts their pictures where they are at that time, which may lie a little ahead of the board's.
    void PlaceFallingPieces(double time);

private:
    static bool ProcessBlockOffsetMove(LogicBlock& block, double now);
};

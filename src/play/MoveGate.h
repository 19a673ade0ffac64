// A tutorial's say in a level: it may show a step between two moves and then accepts only the swap that it shows.
// Without one every move is free.
#pragma once

#include "leveldata/Position.h"

class MoveGate {
public:
    virtual ~MoveGate() = default;

    // Reads the tutorial of a stage; false when it has none.
    virtual bool LoadTutorial(int stage) { return false; }
    // What was read is over: the level is left, or the next one begins.
    virtual void Forget() {}
    // Back to before the first step.
    virtual void Reset() {}
    // Shows the step that belongs to so many moves used, 1000 more after a failed try. False when there is none.
    virtual bool ShowStep(int step) { return false; }

    // Whether the shown step lets a swap start, or end, at the cell.
    virtual bool CheckMoveFrom(Position cell) { return true; }
    virtual bool CheckMoveTo(Position cell) { return true; }
    virtual void HideHighLight() {}
    // The player has made the swap.
    virtual void EndStep() {}
};

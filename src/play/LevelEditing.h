// The level editor's part in a level: while it is open, the drawn board stands still until a game begins on it, and
// taps draw. Without an editor, levels are only played.
#pragma once

#include "leveldata/Position.h"

class LevelEditing {
public:
    virtual ~LevelEditing() = default;

    // The board stays as it was drawn: nothing falls, matches or is hinted at.
    virtual bool HoldsBoard() const { return false; }
    // Gravity alone stands still, also in a game on that board.
    virtual bool StopsFalls() const { return false; }
    // Taps are for the editor, and choose no piece.
    virtual bool HasBrush() const { return false; }
    // The player swaps two pieces.
    virtual void OnSwap() {}
    // He has tapped a cell, and aims no booster.
    virtual void OnTap(Position cell) {}
    // The game is over. True where the editor goes on from here: no window opens.
    virtual bool TakesEnd() { return false; }
};

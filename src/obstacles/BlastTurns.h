// The flame that burns the board, and the big cross of a line bomb with a bomb.
#pragma once

#include "play/LevelPart.h"

class BlastTurns : private LevelPart {
public:
    explicit BlastTurns(GameLogic& logic) : LevelPart(logic) {}

    float EffectStateFlame();
    // One half of the cross: three columns or three rows.
    void EffectStateDirBig(LineSweep lines);
};

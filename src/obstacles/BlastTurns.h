// The flame that burns the board, and the big cross of a line bomb with a bomb.
#pragma once

#include "play/LevelPart.h"

class BlastTurns : private LevelPart {
public:
    explicit BlastTurns(GameLogic& logic) : LevelPart(logic) {}

    float EffectStateFlame();
    // Three columns after a third of the time, three rows after the second.
    void EffectStateDirBig(double timePast);
};

// Round doors: each opens and closes on its schedule of moves. A closed one locks its piece in and keeps hits out.
#pragma once

#include "play/LevelPart.h"

class RoundDoorTurn : private LevelPart {
public:
    explicit RoundDoorTurn(GameLogic& logic) : LevelPart(logic) {}

    float EffectProcessRoundDoor();
};

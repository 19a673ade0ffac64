// Round doors: each opens and closes on its schedule of moves. A closed one locks its piece in and keeps hits out.
#pragma once

#include "obstacles/BoardTurn.h"

class RoundDoorTurn : private BoardTurn {
public:
    explicit RoundDoorTurn(GameLogic& logic) : BoardTurn(logic) {}

    float EffectProcessRoundDoor();
};

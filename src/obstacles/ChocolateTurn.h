// Chocolate grows by one cell after every move that ate none: next to another chocolate or to a machine.
#pragma once

#include "obstacles/Spreading.h"
#include "play/LevelPart.h"

class ChocolateTurn : private LevelPart {
public:
    explicit ChocolateTurn(GameLogic& logic) : LevelPart(logic) {}

    float GenChocolate(Spreading& turn);

private:
    void GrowChocolate(Position source, Position target);
    void RefreshChocoCollects();
    float EffectChocolateGrow(Position growFrom, Position growTo);
};

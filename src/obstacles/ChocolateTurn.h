// Chocolate grows by one cell after every move that ate none: next to another chocolate or to a machine.
#pragma once

#include "obstacles/BoardTurn.h"
#include "obstacles/Spreading.h"

class ChocolateTurn : private BoardTurn {
public:
    explicit ChocolateTurn(GameLogic& logic) : BoardTurn(logic) {}

    float GenChocolate(Spreading& turn);

private:
    void GrowChocolate(Position source, Position target);
    void RefreshChocoCollects();
    float EffectChocolateGrow(Position growFrom, Position growTo);
};

// Colour bubbles: pieces that change their colour after every move.
#pragma once

#include "obstacles/BoardTurn.h"

class ColorBubbleTurn : private BoardTurn {
public:
    explicit ColorBubbleTurn(GameLogic& logic) : BoardTurn(logic) {}

    float EffectBubbleChangeColor();

private:
    float EffectBubbleChangeColor(Position cell);
};

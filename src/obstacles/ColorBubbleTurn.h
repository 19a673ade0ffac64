// Colour bubbles: pieces that change their colour after every move.
#pragma once

#include "play/LevelPart.h"

class ColorBubbleTurn : private LevelPart {
public:
    explicit ColorBubbleTurn(GameLogic& logic) : LevelPart(logic) {}

    float EffectBubbleChangeColor();

private:
    float EffectBubbleChangeColor(Position cell);
};

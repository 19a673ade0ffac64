// What a colour bomb does when it is swapped: with a plain piece it takes every piece of that colour, with another
// colour bomb everything; with a special it turns the pieces of that special's colour into such specials and sets them
// off.
#pragma once

#include "play/LevelPart.h"

class ColorBombTurns : private LevelPart {
public:
    explicit ColorBombTurns(GameLogic& logic) : LevelPart(logic) {}

    float EffectStateRainbow();
    float EffectStateRainbowWithSpecial();
    // Sets off the specials that were made.
    void EatRainbowSpecial();
    // What the running effect makes of the pieces of a colour; Normal for every other effect.
    TSpecialBlock SpecialOfEffect() const;

private:
    float WipeCell(Position cell, Position origin, float openTime);
    float ShowSpecialsMade(const PositionList& cells);
    void BreakCage(Position cell);
};

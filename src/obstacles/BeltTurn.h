// Conveyor belts. Their links form rings of cells; after every move each ring carries its pieces on by one cell, unless
// something on it stands in the way.
#pragma once

#include "play/LevelPart.h"

class BeltTurn : private LevelPart {
public:
    explicit BeltTurn(GameLogic& logic) : LevelPart(logic) {}

    // The pieces begin to move.
    float ProcessPortalMoveStart();
    // They have arrived.
    void ProcessPortalMoveEnd();

private:
    bool CanBeltMove(Position cell) const;
    float CarryBlock(Position from, Position to);
    float EffectBlockOnPortalMoveAgile(Position to, GameBlock& block, bool bGap);
};

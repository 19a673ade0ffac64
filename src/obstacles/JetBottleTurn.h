// Jet bottles: a full one shoots at up to three pieces, which take its colour, and starts to fill again.
#pragma once

#include "play/LevelPart.h"

class JetBottleTurn : private LevelPart {
public:
    explicit JetBottleTurn(GameLogic& logic) : LevelPart(logic) {}

    float JetBlock();

private:
    void EffectJetBottleCreatBlock(Position bottle, std::span<const Position> targets);
    void LandJet(LogicBlock& block);
};

// Jet bottles: a full one shoots at up to three pieces, which take its colour, and starts to fill again.
#pragma once

#include "obstacles/BoardTurn.h"

class JetBottleTurn : private BoardTurn {
public:
    explicit JetBottleTurn(GameLogic& logic) : BoardTurn(logic) {}

    float JetBlock();

private:
    void EffectJetBottleCreatBlock(Position bottle, std::span<const Position> targets);
    void LandJet(LogicBlock& block);
};

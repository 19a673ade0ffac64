// Viruses take the place of pieces and keep them inside. Between two moves they spread, split and recover; while
// nothing happens they wink.
#pragma once

#include "obstacles/BoardTurn.h"
#include "obstacles/Spreading.h"

class VirusTurns : private BoardTurn {
public:
    explicit VirusTurns(GameLogic& logic) : BoardTurn(logic) {}

    // Each plain and splitting virus goes on to a neighbour; super viruses jump to any piece of the board.
    float VirusInfect(Spreading& turn);
    // A splitting virus whose hits are used up turns into a plain one, and puts another on a neighbour.
    float VirusFission();
    // Super viruses that were hit only once are soon whole again.
    float EffectSuperVirusRecovery();
    void VirusRandomWink();

private:
    void MoveVirus(Position cell, Spreading& turn);
    void JumpSuperVirus(Position cell, Spreading& turn);
    void EffectVirusInfect(Position from, Position to);
    void ShowVirus(Position cell);
    float EffectVirusFission(Position from, Position to);
    void RecoverSuperVirus(Position cell);
};

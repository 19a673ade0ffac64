// Viruses take the place of pieces and keep them inside. Between two moves they spread, split and recover; while
// nothing happens they wink.
#pragma once

#include "obstacles/Spreading.h"
#include "play/LevelPart.h"

class VirusTurns : private LevelPart {
public:
    explicit VirusTurns(GameLogic& logic) : LevelPart(logic) {}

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

// Runs the board effect that fills the slot: what plays out over several ticks between two moves. While there is one,
// the flow is EffectTime and the player can't swap. When it is over the board drops again, and the end of that drop may
// start the next one. Each kind of turn is a class that acts at once, and answers for how many seconds it can be
// watched.
#pragma once

#include "obstacles/BeltTurn.h"
#include "obstacles/BlastTurns.h"
#include "obstacles/ChocolateTurn.h"
#include "obstacles/ColorBombTurns.h"
#include "obstacles/ColorBubbleTurn.h"
#include "obstacles/JetBottleTurn.h"
#include "obstacles/RoundDoorTurn.h"

class BoardEffects : private LevelPart {
public:
    explicit BoardEffects(GameLogic& logic) : LevelPart(logic) {}

    // Once a step; `timePast` since the effect began.
    void ProcessEffectTime(double timePast);

private:
    bool WaitsForFalls();
    void RunEffect(double timePast);
    void RunBelts(double timePast);
    float PlayTurn();
    float SpreadObstacles();
    void EndEffect();

    ColorBombTurns m_colorBombs{m_logic};
    BlastTurns m_blasts{m_logic};
    BeltTurn m_belts{m_logic};
    ChocolateTurn m_chocolate{m_logic};
    ColorBubbleTurn m_bubbles{m_logic};
    RoundDoorTurn m_doors{m_logic};
    JetBottleTurn m_bottles{m_logic};
};

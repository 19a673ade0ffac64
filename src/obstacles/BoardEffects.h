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

enum class TSpecialEffectStep : int { UnStart, Step1, Step2, Step3, WaittingToEnd };

class BoardEffects : private LevelPart {
public:
    explicit BoardEffects(GameLogic& logic) : LevelPart(logic) {}

    void SetSpecialEffectState(TSpecialEffect special, float duration);
    // The running effect goes on for at least so many seconds from now.
    void HoldEffect(float seconds);
    // Once a step.
    void ProcessEffectTime();
    // The running effect has done its work, and only waits for its end.
    bool HasActed() const { return m_effectStep == TSpecialEffectStep::WaittingToEnd; }

private:
    double TimePast() const;
    void RaiseEffectDuration(float seconds);
    bool WaitsForFalls();
    void RunEffect();
    void RunBigCross();
    void RunBelts();
    float PlayTurn();
    float SpreadObstacles();
    void EndEffect();

    TSpecialEffectStep m_effectStep = TSpecialEffectStep::UnStart;
    double m_startTime = 0;
    float m_effectStateDuration = 0;

    ColorBombTurns m_colorBombs{m_logic};
    BlastTurns m_blasts{m_logic};
    BeltTurn m_belts{m_logic};
    ChocolateTurn m_chocolate{m_logic};
    ColorBubbleTurn m_bubbles{m_logic};
    RoundDoorTurn m_doors{m_logic};
    JetBottleTurn m_bottles{m_logic};
};

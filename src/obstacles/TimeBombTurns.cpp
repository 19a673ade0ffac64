/*
 * Counts time bombs down, gives them more steps and plays the explosion of one that stands at 0.
 * All three methods scan the used cells and work on the count stored in the piece itself, so there
 * is no separate list of bombs to keep in step.
 */
#include "obstacles/TimeBombTurns.h"

#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float ExplosionDelay = 0.5f;
constexpr float ExplosionTime = 2;

}  // namespace

void TimeBombTurns::ProcessTimeBombCountDown() {
    for (const Position cell : UsedCells()) {
        GameBlock* bomb = m_blockArea.GetGameBlock(cell);
        // A bomb at 1 goes down to 0 here and is passed over from then on, so the count stays at 0
        // for PlayTimeBombBombedAnimation to find.
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb || bomb->TimeBombCountDown < 1) continue;
        if (m_blockArea.IsCovered(cell)) continue;
        m_view.PlayAnimation({.name = "TimeBombCountDown", .cell = cell});
        bomb->DisplayHp = true;
        --bomb->TimeBombCountDown;
        bomb->RefreshBlockSprite();
    }
}

void TimeBombTurns::AddTimeBombCountDownStep(int step) {
    m_blockArea.m_timeBombIsBombed = false;
    for (const Position cell : UsedCells()) {
        GameBlock* bomb = m_blockArea.GetGameBlock(cell);
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb) continue;
        bomb->TimeBombCountDown += step;
        bomb->RefreshBlockSprite();
    }
}

float TimeBombTurns::PlayTimeBombBombedAnimation() {
    for (const Position cell : UsedCells()) {
        const LogicBlock* bomb = m_blockArea.GetBlock(cell);
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb || bomb->TimeBombCountDown != 0) continue;
        m_logic.AddDelayFunc(ExplosionDelay, [this, cell] {
            m_view.AddGridParticleEffect("TimeBombFinalExplode", "BigBomb", cell);
            m_blockArea.BombExplodeEffect(cell, 3, 4, false);
        });
        // Only the first bomb found at 0 explodes.
        break;
    }
    // The full time is returned even when no bomb stands at 0.
    return ExplosionTime;
}

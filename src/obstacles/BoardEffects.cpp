#include "obstacles/BoardEffects.h"

#include "leveldata/CapsConfig.h"
#include "obstacles/BoardShuffle.h"
#include "obstacles/VirusTurns.h"
#include "play/GameLogic.h"

void BoardEffects::SetSpecialEffectState(TSpecialEffect special, float duration) {
    m_logic.ChangeFlow(TGameFlow::EGameState_EffectTime);
    m_host.m_curSpecialEffect = special;
    // Of a flying bomb there is nothing but its flight to wait for.
    const bool hasTurn = special != TSpecialEffect::EFlyBomb;
    m_effectStep = hasTurn ? TSpecialEffectStep::UnStart : TSpecialEffectStep::WaittingToEnd;
    m_effectStateDuration = duration;
    m_startTime = m_logic.Now();
}

double BoardEffects::TimePast() const {
    return m_logic.Now() - m_startTime;
}

void BoardEffects::HoldEffect(float seconds) {
    RaiseEffectDuration(static_cast<float>(TimePast()) + seconds);
}

void BoardEffects::RaiseEffectDuration(float seconds) {
    m_effectStateDuration = std::max(m_effectStateDuration, seconds);
}

void BoardEffects::ProcessEffectTime() {
    if (!HasActed()) return RunEffect();
    if (m_host.m_curSpecialEffect == TSpecialEffect::EResortEffect && !m_logic.Shuffle->HasSucceeded()) {
        m_host.m_curSpecialEffect = TSpecialEffect::ENone;
        m_logic.EndGameFailed(TGameFailReason::CanNotRestore);
        return;
    }
    if (TimePast() <= m_effectStateDuration) return;
    // The specials that a colour bomb has made go off together, on a board that stands.
    const bool waits = m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal &&
                       (m_blockArea.HasPiece(BlockState::Moving) || m_blockArea.HasPiece(BlockState::Eating));
    if (!waits) EndEffect();
}

// A colour bomb may be swapped while pieces still fall. It waits for them, since it takes every one of its colour.
bool BoardEffects::WaitsForFalls() {
    const bool isColorBomb = m_host.m_curSpecialEffect == TSpecialEffect::EEatAColor ||
                             m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal;
    if (!isColorBomb || !m_blockArea.HasPiece(BlockState::Moving)) return false;
    m_startTime = m_logic.Now();
    return true;
}

// Most effects do all their work in the first tick and then only wait.
void BoardEffects::RunEffect() {
    if (WaitsForFalls()) return;
    if (m_host.m_curSpecialEffect == TSpecialEffect::EAllDirBig) return RunBigCross();
    if (m_host.m_curSpecialEffect == TSpecialEffect::EAutoPortalMove) return RunBelts();
    m_effectStateDuration = 0;
    const float time = PlayTurn();
    // Bombs that fly off from a line made by a door don't hold the player up.
    if (m_host.GetCurSpecialEffect() == TSpecialEffect::EDoorChanging) m_effectStateDuration = 0;
    RaiseEffectDuration(time);
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

// The cross's columns go after a third of the time, its rows after the second.
void BoardEffects::RunBigCross() {
    constexpr float Third = CapsConfig::EffectAllDirBigTime / 3;
    if (m_effectStep == TSpecialEffectStep::UnStart && TimePast() > Third) {
        m_blasts.EffectStateDirBig(LineSweep::Columns);
        m_effectStep = TSpecialEffectStep::Step1;
    }
    if (m_effectStep == TSpecialEffectStep::Step1 && TimePast() > 2 * Third) {
        m_blasts.EffectStateDirBig(LineSweep::Rows);
        m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
}

void BoardEffects::RunBelts() {
    if (m_effectStep == TSpecialEffectStep::UnStart) {
        m_effectStateDuration = m_belts.ProcessPortalMoveStart();
        m_effectStep = TSpecialEffectStep::Step1;
    } else if (TimePast() > m_effectStateDuration) {
        m_belts.ProcessPortalMoveEnd();
        m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
}

float BoardEffects::PlayTurn() {
    switch (m_host.m_curSpecialEffect) {
        case TSpecialEffect::EEatAColor:
            return m_colorBombs.EffectStateRainbow();
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDFlyBomb:
            return m_colorBombs.EffectStateRainbowWithSpecial();
        case TSpecialEffect::EResortEffect:
            return m_logic.Shuffle->EffectStateResort();
        case TSpecialEffect::EEatAllByFlame:
            return m_blasts.EffectStateFlame();
        case TSpecialEffect::EBubbleChangeColor:
            return m_bubbles.EffectBubbleChangeColor();
        case TSpecialEffect::EDoorChanging:
            return m_doors.EffectProcessRoundDoor();
        case TSpecialEffect::EL2VirusFission:
            return m_logic.Viruses->VirusFission();
        case TSpecialEffect::EL3VirusRecovery:
            return m_logic.Viruses->EffectSuperVirusRecovery();
        case TSpecialEffect::EJetBloom:
            return m_bottles.JetBlock();
        case TSpecialEffect::EInfectEffect:
            return SpreadObstacles();
        case TSpecialEffect::EGenAreaBlocks:
            return m_blockArea.GenAreaBlockWhenDropEnd();
        default:
            return 0;
    }
}

float BoardEffects::SpreadObstacles() {
    Spreading turn(m_blockArea);
    float time = 0;
    // A booster may have hit the chocolate since the turn was due.
    if (m_blockArea.m_needVirusInfect) time = m_logic.Viruses->VirusInfect(turn);
    if (m_blockArea.m_needGrowChocolate) time = std::max(time, m_chocolate.GenChocolate(turn));
    return time;
}

void BoardEffects::EndEffect() {
    if (m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal) m_colorBombs.EatRainbowSpecial();
    m_logic.GoOnAfterEffect();
    m_blockArea.DropDown();
    m_host.m_curSpecialEffect = TSpecialEffect::ENone;
    m_blockArea.Wake();
}

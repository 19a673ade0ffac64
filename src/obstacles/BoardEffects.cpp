#include "obstacles/BoardEffects.h"

#include "play/GameLogic.h"

void BoardEffects::ProcessEffectTime(double timePast) {
    if (m_logic.m_effectStep != TSpecialEffectStep::WaittingToEnd) {
        RunEffect(timePast);
        return;
    }
    if (m_logic.m_curSpecialEffect == TSpecialEffect::EResortEffect && !m_logic.Shuffle.HasSucceeded()) {
        m_logic.m_curSpecialEffect = TSpecialEffect::ENone;
        m_logic.EndGameFailed(TGameFailReason::CanNotRestore);
        return;
    }
    if (timePast <= m_logic.m_effectStateDuration) return;
    // The specials that a colour bomb has made go off together, on a board that stands.
    const bool waits = m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal &&
                       (m_blockArea.HasPiece(BlockState::Moving) || m_blockArea.HasPiece(BlockState::Eating));
    if (!waits) EndEffect();
}

// A colour bomb may be swapped while pieces still fall. It waits for them, since it takes every one of its colour.
bool BoardEffects::WaitsForFalls() {
    const bool isColorBomb = m_logic.m_curSpecialEffect == TSpecialEffect::EEatAColor ||
                             m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal;
    if (!isColorBomb || !m_blockArea.HasPiece(BlockState::Moving)) return false;
    m_logic.ChangeFlow(TGameFlow::EGameState_EffectTime);  // it begins anew
    return true;
}

// Most effects do all their work in the first tick and then only wait.
void BoardEffects::RunEffect(double timePast) {
    if (WaitsForFalls()) return;
    if (m_logic.m_curSpecialEffect == TSpecialEffect::EAllDirBig) return m_blasts.EffectStateDirBig(timePast);
    if (m_logic.m_curSpecialEffect == TSpecialEffect::EAutoPortalMove) return RunBelts(timePast);
    m_logic.m_effectStateDuration = 0;
    m_logic.RaiseEffectDuration(PlayTurn());
    m_logic.m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void BoardEffects::RunBelts(double timePast) {
    if (m_logic.m_effectStep == TSpecialEffectStep::UnStart) {
        m_logic.m_effectStateDuration = m_belts.ProcessPortalMoveStart();
        m_logic.m_effectStep = TSpecialEffectStep::Step1;
    } else if (timePast > m_logic.m_effectStateDuration) {
        m_belts.ProcessPortalMoveEnd();
        m_logic.m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
}

float BoardEffects::PlayTurn() {
    switch (m_logic.m_curSpecialEffect) {
        case TSpecialEffect::EEatAColor:
            return m_colorBombs.EffectStateRainbow();
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDFlyBomb:
            return m_colorBombs.EffectStateRainbowWithSpecial();
        case TSpecialEffect::EResortEffect:
            return m_logic.Shuffle.EffectStateResort();
        case TSpecialEffect::EEatAllByFlame:
            return m_blasts.EffectStateFlame();
        case TSpecialEffect::EBubbleChangeColor:
            return m_bubbles.EffectBubbleChangeColor();
        case TSpecialEffect::EDoorChanging:
            return m_doors.EffectProcessRoundDoor();
        case TSpecialEffect::EL2VirusFission:
            return m_logic.Viruses.VirusFission();
        case TSpecialEffect::EL3VirusRecovery:
            return m_logic.Viruses.EffectSuperVirusRecovery();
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
    if (m_blockArea.m_needVirusInfect) time = m_logic.Viruses.VirusInfect(turn);
    if (m_blockArea.m_needGrowChocolate) time = std::max(time, m_chocolate.GenChocolate(turn));
    return time;
}

void BoardEffects::EndEffect() {
    if (m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal) m_colorBombs.EatRainbowSpecial();
    m_logic.GoOnAfterEffect();
    m_blockArea.DropDown();
    m_logic.m_curSpecialEffect = TSpecialEffect::ENone;
    m_blockArea.m_needProcessDropDownEnd = true;
}

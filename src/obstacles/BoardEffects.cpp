// The slot of the running board effect: what plays out over several ticks between two moves. While it is filled the
// flow is EffectTime and the player can't swap. When the effect is over the board drops again, and the end of that drop
// may start the next one.
#include "play/GameLogic.h"

void GameLogic::SetSpecialEffectState(TSpecialEffect special, float duration) {
    ChangeFlow(TGameFlow::EGameState_EffectTime);
    m_curSpecialEffect = special;
    m_effectStep = TSpecialEffectStep::UnStart;
    m_effectStateDuration = duration;
}

void GameLogic::HoldEffect(float seconds) {
    RaiseEffectDuration(static_cast<float>(Now() - m_curStateStartTime) + seconds);
}

void GameLogic::ProcessEffectTime(double timePast) {
    if (m_effectStep != TSpecialEffectStep::WaittingToEnd) {
        RunEffect(timePast);
        return;
    }
    if (m_curSpecialEffect == TSpecialEffect::EResortEffect && !m_resortSuccess) {
        m_curSpecialEffect = TSpecialEffect::ENone;
        EndGameFailed(TGameFailReason::CanNotRestore);
        return;
    }
    if (timePast <= m_effectStateDuration) return;
    // The specials that a colour bomb has made go off together, on a board that stands.
    const bool waits = m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal &&
                       (m_blockArea.HasPiece(BlockState::Moving) || m_blockArea.HasPiece(BlockState::Eating));
    if (!waits) EndEffect();
}

// A colour bomb may be swapped while pieces still fall. It waits for them, since it takes every one of its colour.
bool GameLogic::WaitsForFalls() {
    const bool isColorBomb =
        m_curSpecialEffect == TSpecialEffect::EEatAColor || m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal;
    if (!isColorBomb || !m_blockArea.HasPiece(BlockState::Moving)) return false;
    m_curStateStartTime = Now();
    return true;
}

// Most effects do all their work in the first tick and then only wait.
void GameLogic::RunEffect(double timePast) {
    if (WaitsForFalls()) return;
    if (m_curSpecialEffect == TSpecialEffect::EAllDirBig) return m_blasts.EffectStateDirBig(timePast);
    if (m_curSpecialEffect == TSpecialEffect::EAutoPortalMove) return RunBelts(timePast);
    m_effectStateDuration = 0;
    RaiseEffectDuration(PlayTurn());
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::RunBelts(double timePast) {
    if (m_effectStep == TSpecialEffectStep::UnStart) {
        m_effectStateDuration = m_belts.ProcessPortalMoveStart();
        m_effectStep = TSpecialEffectStep::Step1;
    } else if (timePast > m_effectStateDuration) {
        m_belts.ProcessPortalMoveEnd();
        m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
}

float GameLogic::PlayTurn() {
    switch (m_curSpecialEffect) {
        case TSpecialEffect::EEatAColor:
            return m_colorBombs.EffectStateRainbow();
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDFlyBomb:
            return m_colorBombs.EffectStateRainbowWithSpecial();
        case TSpecialEffect::EResortEffect:
            return EffectStateResort();
        case TSpecialEffect::EEatAllByFlame:
            return m_blasts.EffectStateFlame();
        case TSpecialEffect::EBubbleChangeColor:
            return EffectBubbleChangeColor();
        case TSpecialEffect::EDoorChanging:
            return m_doors.EffectProcessRoundDoor();
        case TSpecialEffect::EL2VirusFission:
            return m_viruses.VirusFission();
        case TSpecialEffect::EL3VirusRecovery:
            return m_viruses.EffectSuperVirusRecovery();
        case TSpecialEffect::EJetBloom:
            return JetBlock();
        case TSpecialEffect::EInfectEffect:
            return SpreadObstacles();
        case TSpecialEffect::EGenAreaBlocks:
            return m_blockArea.GenAreaBlockWhenDropEnd();
        default:
            return 0;
    }
}

float GameLogic::SpreadObstacles() {
    Spreading turn(m_blockArea);
    float time = 0;
    // A booster may have hit the chocolate since the turn was due.
    if (m_blockArea.m_needVirusInfect) time = m_viruses.VirusInfect(turn);
    if (m_blockArea.m_needGrowChocolate) time = std::max(time, m_chocolate.GenChocolate(turn));
    return time;
}

void GameLogic::EndEffect() {
    if (m_colorBombs.SpecialOfEffect() != TSpecialBlock::Normal) m_colorBombs.EatRainbowSpecial();
    // A flying bomb of the end bonus took the flow along.
    ChangeFlow(m_inEndBonus ? TGameFlow::EGameState_EndEatingSpecial : TGameFlow::EGameState_Playing);
    m_blockArea.DropDown();
    m_curSpecialEffect = TSpecialEffect::ENone;
    m_blockArea.m_needProcessDropDownEnd = true;
}

void GameLogic::RaiseEffectDuration(float seconds) {
    m_effectStateDuration = std::max(m_effectStateDuration, seconds);
}

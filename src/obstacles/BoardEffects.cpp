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
    const bool waits = SpecialOfEffect() != TSpecialBlock::Normal &&
                       (m_blockArea.HasPiece(BlockState::Moving) || m_blockArea.HasPiece(BlockState::Eating));
    if (!waits) EndEffect();
}

// A colour bomb may be swapped while pieces still fall. It waits for them, since it takes every one of its colour.
bool GameLogic::WaitsForFalls() {
    const bool isColorBomb =
        m_curSpecialEffect == TSpecialEffect::EEatAColor || SpecialOfEffect() != TSpecialBlock::Normal;
    if (!isColorBomb || !m_blockArea.HasPiece(BlockState::Moving)) return false;
    m_curStateStartTime = Now();
    return true;
}

// Most effects do all their work in the first tick and then only wait.
void GameLogic::RunEffect(double timePast) {
    if (WaitsForFalls()) return;
    switch (m_curSpecialEffect) {
        case TSpecialEffect::EAllDirBig:
            EffectStateDirBig(timePast);
            break;
        case TSpecialEffect::EEatAColor:
            EffectStateRainbow();
            break;
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDFlyBomb:
            EffectStateRainbowWithSpecial();
            break;
        case TSpecialEffect::EResortEffect:
            EffectStateResort();
            break;
        case TSpecialEffect::EEatAllByFlame:
            EffectStateFlame();
            break;
        case TSpecialEffect::EBubbleChangeColor:
            m_effectStateDuration = 0;
            for (const Position cell : AllCells()) EffectBubbleChangeColor(cell.x, cell.y);
            m_effectStep = TSpecialEffectStep::WaittingToEnd;
            break;
        case TSpecialEffect::EDoorChanging:
            EffectProcessRoundDoor();
            break;
        case TSpecialEffect::EL2VirusFission:
            return WaitFor(m_viruses.VirusFission());
        case TSpecialEffect::EL3VirusRecovery:
            return WaitFor(m_viruses.EffectSuperVirusRecovery());
        case TSpecialEffect::EAutoPortalMove:
            ProcessPortalMoveStart(timePast);
            break;
        case TSpecialEffect::EJetBloom:
            JetBlock();
            break;
        case TSpecialEffect::EInfectEffect:
            return WaitFor(SpreadObstacles());
        case TSpecialEffect::EGenAreaBlocks:
            m_blockArea.GenAreaBlockWhenDropEnd();
            break;
        default:
            break;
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

void GameLogic::WaitFor(float seconds) {
    RaiseEffectDuration(seconds);
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::EndEffect() {
    if (SpecialOfEffect() != TSpecialBlock::Normal) EatRainbowSpecial();
    // A flying bomb of the end bonus took the flow along.
    ChangeFlow(m_inEndBonus ? TGameFlow::EGameState_EndEatingSpecial : TGameFlow::EGameState_Playing);
    m_blockArea.DropDown();
    m_curSpecialEffect = TSpecialEffect::ENone;
    m_blockArea.m_needProcessDropDownEnd = true;
}

void GameLogic::RaiseEffectDuration(float seconds) {
    m_effectStateDuration = std::max(m_effectStateDuration, seconds);
}

#include "board/DropEnd.h"

#include "board/AreaElements.h"
#include "board/FlameRise.h"
#include "board/GameArea.h"

namespace {

bool TakeFlag(bool& flag) {
    return std::exchange(flag, false);
}

}  // namespace

void DropEnd::OnDropEnd() {
    if (m_host.m_gameFlow != TGameFlow::EGameState_Playing) return;
    if (m_board.Elements->IsGenerationDue()) return StartTurn(TSpecialEffect::EGenAreaBlocks);
    if (SpecialBlockData* blocks = m_board.SpecialBlocks()) blocks->ResetSpecialHitFlag();
    if (TakeFlag(m_board.m_needAutoPortalMove)) return StartTurn(TSpecialEffect::EAutoPortalMove);

    const bool isMove = m_board.m_stepChange;
    if (isMove && IsSpreadingDue()) return StartTurn(TSpecialEffect::EInfectEffect);
    if (TakeFlag(m_board.m_needVirusFission)) return StartTurn(TSpecialEffect::EL2VirusFission);
    if (isMove && TakeFlag(m_board.m_needBubbleChangeColor)) return StartTurn(TSpecialEffect::EBubbleChangeColor);
    if (isMove && TakeFlag(m_board.m_needDoorChange)) return StartTurn(TSpecialEffect::EDoorChanging);
    if (isMove) CountMove();
    for (const Position cell : UsedCells()) m_board.OnDropEndResetLogicFlag(cell.x, cell.y);
    if (isMove && TakeFlag(m_board.m_needSuperVirusRecovery)) return StartTurn(TSpecialEffect::EL3VirusRecovery);
    if (m_board.m_needJetingBlock) return StartTurn(TSpecialEffect::EJetBloom);
    CloseMove();
}

void DropEnd::StartTurn(TSpecialEffect effect) {
    if (m_board.IsGameType())
        m_host.SetSpecialEffectState(effect, 0);
    else
        m_board.Dropping = false;  // turns are not simulated: the run ends here
}

// Whether viruses or chocolate spread now. The chocolate may have to skip a turn.
bool DropEnd::IsSpreadingDue() {
    if (!m_board.m_needGrowChocolate) return m_board.m_needVirusInfect;
    if (m_board.m_chocolateMachineGrownLeftStep <= 0) return true;
    --m_board.m_chocolateMachineGrownLeftStep;
    m_board.m_needGrowChocolate = false;
    return m_board.m_needVirusInfect;
}

void DropEnd::CountMove() {
    for (const Position cell : UsedCells()) {
        if (!m_board.m_timeBombIsBombed) m_board.m_timeBombIsBombed = OnDropEndValidateTimeBombIsBombed(cell.x, cell.y);
        ++m_board.Grid(cell).noActionStep;
    }
}

bool DropEnd::OnDropEndValidateTimeBombIsBombed(int x, int y) const {
    const LogicBlock* block = m_board.m_blocks[x][y];
    return m_board.HasKind(TSpecialBlock::TimeBomb) && block != nullptr && block->special == TSpecialBlock::TimeBomb &&
           block->TimeBombCountDown <= 0;
}

void DropEnd::CloseMove() {
    if (m_board.IsGameType()) m_host.OnGameDropFinish(m_board.m_stepChange);
    m_board.CalcPowerDownAndGridElements();
    if (m_board.Flames->ProcessFlamesRise()) return;
    m_board.Dropping = false;
    m_board.m_stepChange = false;
}

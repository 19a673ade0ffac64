#include "obstacles/RoundDoorTurn.h"

namespace {

constexpr float DoorTime = 0.6f;  // seconds

}  // namespace

float RoundDoorTurn::EffectProcessRoundDoor() {
    for (const Position cell : m_blockArea.Host().m_roundDoorPos) {
        GridData& grid = m_blockArea.Grid(cell);
        ++grid.doorRound;
        grid.doorChange = grid.doorRound >= (grid.doorOpen ? grid.doorOpenRound : grid.doorCloseRound);
        if (grid.doorChange) {
            grid.doorOpen = !grid.doorOpen;
            grid.doorRound = 0;
        }
        m_view.ProcessGridSprites(cell.x, cell.y, true);
        grid.doorChange = false;

        LogicBlock* block = m_blockArea.GetBlock(cell);
        // A piece that is being eaten, or falls, stays with that.
        if (block == nullptr || block->IsEating() || block->IsDroping() ||
            PlayingStageData.CheckFlag(cell.x, cell.y, KeepsPiece))
            continue;
        block->SetCurState(grid.doorOpen ? BlockState::Normal : BlockState::Locked);
        block->RefreshBlockSprite();  // a colour bomb has another picture behind a closed door
        if (grid.doorOpen) m_blockArea.SetIdleStateEatPos(cell);
    }
    m_blockArea.IdleStateCheckEat();
    return DoorTime;
}

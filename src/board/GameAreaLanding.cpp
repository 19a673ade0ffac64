// The end of a fall: a piece lands, or goes on, and is looked at for a line.
#include "board/GameArea.h"

bool GameArea::ProcessMoveEnd() {
    bool landed = false;
    for (int x = BlockXStart; x <= BlockXEnd; ++x) {
        // Nothing happens to a piece that stands still, except to a nut at its exit. What lands may set others going.
        const auto mayMove = [&](int above) {
            return (m_arrived.In(x) | (m_pieces.In(x) & m_ground.exits.In(x))) & CellSet::Above(above);
        };
        for (CellSet::Rows rows = mayMove(BoardRows); rows != 0; rows = mayMove(CellSet::Bottom(rows))) {
            const int y = CellSet::Bottom(rows);
            LogicBlock* block = m_blocks[x][y];
            if (block->CurState() == BlockState::MovingEnd) {
                if (KeepDroping(x, y) || CanSlideFurther({x, y})) continue;
                Land(*block);
                EatLine({x, y});
                landed = true;
            }
            if (m_ground.exits.Has({x, y})) LeaveByExit({x, y});
        }
    }
    return landed;
}

bool GameArea::CanSlideFurther(Position p) const {
    const auto canSlideTo = [&](TDirection dir, TDirection back) {
        const Position to = GoTo(p, dir);
        return CheckPosCanDropDown(to.x, to.y, false, TDirection::EDir_Up) && CheckPosCanDropIndirect(to.x, to.y) &&
               !RopeStopIndirect(p, to, back);
    };
    return canSlideTo(TDirection::EDir_LeftDown, TDirection::EDir_UpRight) ||
           canSlideTo(TDirection::EDir_DownRight, TDirection::EDir_LeftUp);
}

void GameArea::Land(LogicBlock& block) {
    const bool isHitFlame = block.special == TSpecialBlock::Flame && block.flameRiseCount > 0;
    block.SetCurState(isHitFlame ? BlockState::Locked : BlockState::Normal);
    --m_dropingCount;
    if (!IsGameType()) return;

    if (block.special == TSpecialBlock::Nut) {
        block.EnableAndPlayAnim("NutDropDown");
        m_host.PlayNutDropSound();
    } else {
        block.EnableAndPlayAnim("DropDown");
        if (block.special == TSpecialBlock::Bee) block.EmitAttachedParticle();
        m_host.PlayDropSound();
    }
}

// A nut that has reached an exit leaves the board.
void GameArea::LeaveByExit(Position p) {
    const LogicBlock* block = GetBlock(p);
    if (block != nullptr && block->special == TSpecialBlock::Nut && block->IsDropDownAble() &&
        PlayingStageData->CheckFlag(p.x, p.y, GridFlag::FruitExit))
        EatNut(p.x, p.y);
}

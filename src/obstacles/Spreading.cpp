/*
 * Decides which pieces an obstacle may take, and sorts the selectable ones into ordinary pieces
 * and bombs. The search adds to the two lists without emptying them first, so it expects a fresh
 * object.
 */
#include "obstacles/Spreading.h"

#include "board/GameUitil.h"

bool Spreading::CanSpreadTo(const GameArea& board, Position cell) {
    const LogicBlock* block = cell.IsOnBoard() ? board.GetBlock(cell) : nullptr;
    return block != nullptr && block->m_color != TBlockColor::None && !board.IsCovered(cell) &&
           !board.PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Cage);
}

void Spreading::FindNormalCanUsePosAndBombCanUsePosThenToList() {
    for (const Position cell : GameArea::UsedCells()) {
        const LogicBlock* block = m_board.GetBlock(cell);
        // CanSpreadTo comes first because it turns down a null block before SelectAble is called
        // on it.
        if (!CanSpreadTo(m_board, cell) || !block->SelectAble()) continue;
        const TSpecialBlock special = block->special;
        if (special == TSpecialBlock::RandomBox || special == TSpecialBlock::Key) continue;
        const bool isBomb = GameUitil::IsBomb(special) && special != TSpecialBlock::FlyBomb;
        (isBomb ? m_bombCanUsePosList : m_normalCanUsePosList).Add(cell);
    }
}

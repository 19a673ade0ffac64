/*
 * Board-wide lookups on the cells and upkeep of their hit marks. MarkHit puts a mark on the cell
 * and on the piece that stands there, and OnDropEndResetLogicFlag clears both together.
 */
#include "board/BoardCells.h"

BoardCells::BoardCells() : PlayingStageData(StageData::CreateStageData()) {
    PlayingStageData->Board = this;
}

BoardCells::~BoardCells() = default;

bool BoardCells::HasPiece(BlockState state) const {
    for (const Position cell : UsedCells())
        if (GetBlock(cell) != nullptr && GetBlock(cell)->CurState() == state) return true;
    return false;
}

bool BoardCells::HasRopes(int x, int y, TDirection dir) const {
    const auto& ropes = PlayingStageData->Ropes;
    if (ropes.Empty()) return false;
    // Rope sides are stored under the cell's packed position; a cell without an entry has none.
    const auto* sides = ropes.TryGet(Position::ToInt(x, y));
    return sides != nullptr && std::find((*sides)->begin(), (*sides)->end(), dir) != (*sides)->end();
}

bool BoardCells::IsIndirectionEatGrid(int x, int y) const {
    // A count of -1 qualifies just like a positive one; 0 does not.
    const int count = m_gridDatas[x][y].IndirectionEatCount;
    return count > 0 || count == -1;
}

void BoardCells::MarkHit(Position cell, HitType hit) {
    Grid(cell).hitBy = hit;
    if (LogicBlock* block = GetBlock(cell)) block->hitBy = hit;
}

void BoardCells::OnDropEndResetLogicFlag(int x, int y) {
    m_gridDatas[x][y].ForgetHits();
    if (LogicBlock* block = m_blocks[x][y]) block->ForgetHits();
}

void BoardCells::SetIdleStateEatPos(Position pos) {
    if (!m_idleStateCheckList.Contains(pos)) m_idleStateCheckList.Add(pos);
}

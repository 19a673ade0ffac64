/*
 * Makes the live board's pieces and reads cells back for the writer of level files. The pieces
 * live in a deque, which keeps their addresses as it grows, so plain pointers to them stay good. A
 * cap piece comes from the pool first; a new one is made only when the pool gives none.
 */
#include "board/GameBlockArea.h"

#include "leveldata/CapsConfig.h"

GameBlockArea::GameBlockArea(BoardHost& host, BoardView& view) : GameArea(BlockAreaType::GameBlock, host, view) {
    FillPool();
}

GameBlockArea::~GameBlockArea() = default;

LogicBlock* GameBlockArea::CreateBlock() {
    // The id is the count before the piece is added: 0 for the first, 2 for the third.
    GameBlock& block = m_pieces.emplace_back(static_cast<int>(m_pieces.size()), View());
    block.m_myArea = this;
    return &block;
}

LogicBlock* GameBlockArea::GetFreeCapBlock() {
    LogicBlock* block = TakeFromPool();
    if (block == nullptr) return CreateBlock();
    block->SetVisible(true);
    block->SetEatEffect(CapsConfig::EatEffect, "Eat", CapsConfig::EatAnim);
    block->EatDuration = CapsConfig::Instance->EatTime;
    block->SetCurState(BlockState::Normal);
    return block;
}

std::optional<EditedBoard::Piece> GameBlockArea::PieceAt(int x, int y) const {
    const LogicBlock* block = m_blocks[x][y];
    if (block == nullptr) return std::nullopt;
    // A nut gives its index here, every other kind its count-down.
    const int number = block->special == TSpecialBlock::Nut ? block->nutIndex : block->TimeBombCountDown;
    return Piece{block->special, block->m_color, block->saveColor, number};
}

EditedBoard::Cell GameBlockArea::CellAt(int x, int y) const {
    const GridData& grid = m_gridDatas[x][y];
    return {grid.hp,
            {grid.flowerColor.begin(), grid.flowerColor.end()},
            grid.gridColor,
            grid.doorOpen,
            grid.doorOpenRound,
            grid.doorCloseRound,
            grid.doorRound};
}

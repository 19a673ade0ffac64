// The cells of a board, and the pieces that stand on them. This is the place where all rules meet: whoever knows the
// board may ask here, and puts pieces onto their cells with SetBlock.
#pragma once

#include <memory>

#include "board/BoardState.h"
#include "board/CellSet.h"
#include "board/LogicBlock.h"
#include "board/SpecialCounter.h"
#include "leveldata/StageData.h"

class BoardCells : public BoardGeometry, public BoardState, public LevelBoard {
public:
    BoardCells();
    ~BoardCells() override;
    BoardCells(const BoardCells&) = delete;
    BoardCells& operator=(const BoardCells&) = delete;

    // [x][y], null where no piece is.
    std::array<std::array<LogicBlock*, BoardRows>, BoardColumns> m_blocks{};
    // The level as it stands now: cell flags, moves left, counts collected so far.
    const std::unique_ptr<StageData> PlayingStageData;

    // Pieces.

    LogicBlock* GetBlock(Position p) const { return m_blocks[p.x][p.y]; }
    // Stands a piece on the cell, or none.
    void SetBlock(Position p, LogicBlock* block) {
        m_blocks[p.x][p.y] = block;
        m_pieces.Put(p, block != nullptr);
        if (block == nullptr) return NoteState(p, BlockState::Normal);
        block->x = p.x;
        block->y = p.y;
        OnStateChanged(*block);
    }
    // Swaps the two cells' pieces in the grid, nothing else.
    void ExchangeBlock(Position position1, Position position2) {
        LogicBlock* first = GetBlock(position1);
        SetBlock(position1, GetBlock(position2));
        SetBlock(position2, first);
    }

    // The cells where pieces stand; and those of them that fall, have reached their cell, or are being eaten.
    const CellSet& Pieces() const { return m_pieces; }
    const CellSet& Falling() const { return m_falling; }
    const CellSet& Arrived() const { return m_arrived; }
    const CellSet& Eaten() const { return m_eaten; }
    // Rises with each change of what a cell's piece does.
    unsigned StateChanges() const { return m_stateChanges; }
    // Each piece tells it.
    void OnStateChanged(LogicBlock& block) {
        if (GetBlock(block.Cell()) != &block) return;
        NoteState(block.Cell(), block.CurState());
        if (block.CurState() == BlockState::Moving) block.EarliestLanding = m_nextLandingTime = 0;
    }
    // Whether any piece is in that state.
    bool HasPiece(BlockState state) const;

    // Whether the player could take hold of what stands there.
    bool IsPickable(Position p) const {
        const LogicBlock* block = GetBlock(p);
        return block != nullptr && block->SelectAble();
    }
    // The colour that a cell shows to the match rules: none for a plain piece that falls, nor for a colourless kind.
    TBlockColor GetBlockColor(Position p) const {
        const LogicBlock* block = p.IsOnBoard() ? GetBlock(p) : nullptr;
        if (block == nullptr) return TBlockColor::None;
        const bool shows = block->special == TSpecialBlock::Normal ? !block->IsDroping()
                                                                   : SepcialDropConfig::Of(block->special).hasColor;
        return shows ? block->m_color : TBlockColor::None;
    }

    // Cells.

    GridData& Grid(Position p) { return m_gridDatas[p.x][p.y]; }
    const GridData& Grid(Position p) const { return m_gridDatas[p.x][p.y]; }
    bool HasRopes(int x, int y, TDirection dir) const;
    // What covers a cell. A shielded cell lets no hit through to its piece and obstacles; a held one has a treasure box
    // or a collect box.
    bool IsShielded(Position p) const {
        const auto& blocks = PlayingStageData->specialBlockData;
        return blocks != nullptr && !blocks->CanHitOtherBlock(p);
    }
    bool IsHeldInBox(Position p) const {
        return PlayingStageData->CheckFlag(p.x, p.y, GridFlag::TreasureBox | GridFlag::CollectBox);
    }
    bool IsBehindClosedDoor(Position p) const {
        return PlayingStageData->CheckFlag(p.x, p.y, GridFlag::RoundDoor) && !Grid(p).doorOpen;
    }
    bool IsCovered(Position p) const { return IsShielded(p) || IsHeldInBox(p) || IsBehindClosedDoor(p); }
    bool IsDoorOpen(int x, int y) const override { return m_gridDatas[x][y].doorOpen; }

    // Whether the cell's obstacle can be hit from next door.
    bool IsIndirectionEatGrid(int x, int y) const;
    // The cell, and what stands there, remember what hit them last.
    void MarkHit(Position cell, HitType hit);
    // Clears the marks that both keep for one cascade.
    void OnDropEndResetLogicFlag(int x, int y);
    // A cell that has changed without a fall is looked at for a match once the board is idle.
    void SetIdleStateEatPos(Position pos);

private:
    void NoteState(Position p, BlockState state) {
        ++m_stateChanges;
        m_falling.Put(p, state == BlockState::Moving);
        m_arrived.Put(p, state == BlockState::MovingEnd);
        m_eaten.Put(p, state == BlockState::Eating);
    }

    CellSet m_pieces;
    CellSet m_falling, m_arrived, m_eaten;
    unsigned m_stateChanges = 0;
};

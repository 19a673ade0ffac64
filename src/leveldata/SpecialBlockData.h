// The special blocks of a level, listed by cell, and every question the board asks about them. A cell answers through
// one block only: a scroll paper that covers it, else its explosive, its paint bucket or its grass.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "leveldata/SpecialBlock.h"

class SpecialBlockData {
public:
    using CellList = std::vector<std::unique_ptr<SpecialBlock>>;

    SpecialBlockData() = default;
    // Copies the blocks for a level that this board plays, or nobody; the grass is counted anew when it is set up.
    SpecialBlockData(const SpecialBlockData& other, LevelBoard* board);
    SpecialBlockData& operator=(const SpecialBlockData&) = delete;

    // Blocks by the cell of their origin, indexed [x][y]; most cells have none.
    std::array<std::array<CellList, BoardRows>, BoardColumns> specialBlocks;

    // The cells eaten since the last growth of grass; absent unless the level started with grass.
    std::optional<std::vector<Position>> eatPointsForGrass;
    // The cells of the board that grass could cover, counted when the level is set up.
    int grassCollectCount = 0;

    bool IsEmpty() const { return m_count == 0; }
    SpecialBlock* GetBlockByType(SpecialType type, Position position) const;
    // The block that answers for the cell, or null.
    SpecialBlock* GetSpecialBlock(Position position) const { return IsEmpty() ? nullptr : FindBlock(position); }
    bool HasSameBlock(SpecialType type, Position position) const;
    // Whether blocks of the kind cover more than their origin.
    static bool HasRange(SpecialType type) { return type == SpecialType::ScrollPaper; }

    bool CanHitOtherBlock(Position position) const { return Allows(position, &SpecialBlock::CanHitOtherBlock); }
    bool CanDrop(Position position) const { return Allows(position, &SpecialBlock::CanDrop); }
    bool CanMove(Position position) const { return Allows(position, &SpecialBlock::CanMove); }
    bool CanResort(Position position) const { return Allows(position, &SpecialBlock::CanResort); }
    int PaintBucketCount() const { return Count(SpecialType::PaintBucket); }
    // The cells of the board still without grass.
    int GetGrassCollectCount() const { return grassCollectCount - Count(SpecialType::Grassland); }

    // A hit on a cell, by an eaten piece of the given colour or by none; true when a special block took it.
    bool HitPosition(Position position, TBlockColor fromColor);
    bool HitByHammer(Position position);
    // A piece is being eaten at the cell.
    void ProcessSpecialWhenHit(Position position);
    // Starts a new hit window.
    void ResetSpecialHitFlag();
    // Grows grass over the cells eaten since the last call, when grass stood on one of them.
    void GenerateGrass();
    // Forgets the eaten cells and records this one alone.
    void ClearGrass(Position position);

    // At level set-up. `boardCells` is the number of cells the board has.
    void InitBlocks(int boardCells);
    void RefreshBlocksView();
    // Lists a block without making it appear. False where one of its kind has its origin there already, or off the
    // board.
    bool PlaceBlock(std::unique_ptr<SpecialBlock> block);
    // Adds a block to the running level, unless one of its kind has its origin there already.
    void AddBlock(std::unique_ptr<SpecialBlock> block);
    // Removes and destroys a block of this level. It may be called by the block itself while it takes a hit.
    void RemoveBlock(SpecialBlock* block);
    // Removes every block with its origin at the cell.
    void TryRemoveBlock(Position position);
    void DestroyAllBlocks();

private:
    template <typename Action>
    void ForEach(Action&& action) const;
    SpecialBlock* FindBlock(Position position) const;
    // What the cell's block answers; a cell without one allows everything.
    bool Allows(Position position, bool (SpecialBlock::*rule)() const) const {
        const SpecialBlock* block = GetSpecialBlock(position);
        return block == nullptr || (block->*rule)();
    }
    // The list of a cell; null off the board.
    CellList* ListAt(Position position);
    bool HasPlaceFor(const SpecialBlock& block) const;
    void CountOne(const SpecialBlock& block, int change);
    int Count(SpecialType type) const { return m_countByKind[ToNumber(type)]; }
    void PrepareGrass();
    void AddGrass(Position cell);

    LevelBoard* m_board = nullptr;
    int m_count = 0;
    std::array<int, ToNumber(SpecialType::PaintBucket) + 1> m_countByKind{};
    std::vector<SpecialBlock*> m_rangeBlocks;  // the scroll papers, in the order they were added
    // Removed blocks live on until the next hit window, since a block may remove itself in the midst of its own hit.
    CellList m_removed;
    // The grass that can still grow: a level that plays asks nothing of the heap.
    CellList m_grassToCome;
};

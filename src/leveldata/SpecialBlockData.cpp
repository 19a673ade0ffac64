/*
 * Owns the special blocks in lists by origin cell and keeps three things in step with them: the
 * total, the count of each kind and the plain pointers to scroll papers. Lookups use the counts to
 * leave early, so blocks must come and go through PlaceBlock, AddBlock and RemoveBlock. Hits find
 * the one block that answers for a cell and pass the blow to it. Eaten cells gather until
 * GenerateGrass turns them into new grass. A removed block is parked until ResetSpecialHitFlag
 * frees it, which therefore must not run inside a block's hit.
 */
#include "leveldata/SpecialBlockData.h"

#include <algorithm>

// Placing each copy anew rebuilds the counts and points m_rangeBlocks at the new blocks, not at
// those of the other level.
SpecialBlockData::SpecialBlockData(const SpecialBlockData& other, LevelBoard* board) : m_board(board) {
    other.ForEach([this](const SpecialBlock& block) { PlaceBlock(block.CopyData()); });
}

// The action gets blocks it may change, even from this const method, but it must not add or remove
// any: that would upset the lists being walked.
template <typename Action>
void SpecialBlockData::ForEach(Action&& action) const {
    for (const auto& column : specialBlocks)
        for (const CellList& list : column)
            for (const std::unique_ptr<SpecialBlock>& block : list) action(*block);
}

SpecialBlockData::CellList* SpecialBlockData::ListAt(Position position) {
    return position.IsOnBoard() ? &specialBlocks[position.x][position.y] : nullptr;
}

// Papers are sought by the cells they cover, then like the rest by origin, so a paper without
// points is still found where it is listed.
SpecialBlock* SpecialBlockData::GetBlockByType(SpecialType type, Position position) const {
    if (HasRange(type))
        for (SpecialBlock* block : m_rangeBlocks)
            if (block->GetSpecialType() == type && block->InBlockRange(position)) return block;
    if (!position.IsOnBoard()) return nullptr;
    for (const std::unique_ptr<SpecialBlock>& block : specialBlocks[position.x][position.y])
        if (block->GetSpecialType() == type) return block.get();
    return nullptr;
}

// The order decides who answers when several blocks share a cell.
SpecialBlock* SpecialBlockData::FindBlock(Position position) const {
    static constexpr std::array Order{SpecialType::ScrollPaper, SpecialType::Explosive, SpecialType::PaintBucket,
                                      SpecialType::Grassland};
    // An empty list settles the matter only when there are no papers, since a paper listed at
    // another cell may reach this one.
    const bool listed = position.IsOnBoard() && !specialBlocks[position.x][position.y].empty();
    if (!listed && m_rangeBlocks.empty()) return nullptr;
    for (SpecialType type : Order) {
        if (Count(type) == 0) continue;
        if (SpecialBlock* block = GetBlockByType(type, position)) return block;
    }
    return nullptr;
}

bool SpecialBlockData::HasSameBlock(SpecialType type, Position position) const {
    return GetBlockByType(type, position) != nullptr;
}

// False for an explosive or grass, whose hit mode is another one; their HitBlock isn't called from
// here.
bool SpecialBlockData::HitPosition(Position position, TBlockColor fromColor) {
    SpecialBlock* block = GetSpecialBlock(position);
    return block != nullptr && block->GetHitMode() == SpecialHitMode::ByPosition &&
           block->HitBlock(position, fromColor);
}

// The hammer rule alone doesn't make a hit: grass allows the hammer, yet HitPosition answers false
// for it.
bool SpecialBlockData::HitByHammer(Position position) {
    SpecialBlock* block = GetSpecialBlock(position);
    if (block == nullptr || !block->CanHammerEat()) return false;
    block->ResetHitFlag();  // its blow counts, whatever the block has taken before
    return HitPosition(position, TBlockColor::None);
}

// The eaten cell is noted first, as grass needs it even in a level without explosives.
void SpecialBlockData::ProcessSpecialWhenHit(Position position) {
    if (eatPointsForGrass) eatPointsForGrass->push_back(position);
    if (Count(SpecialType::Explosive) == 0) return;  // nobody else is told of every piece
    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y) {
            // Each cell is looked up afresh by index, so a block may remove itself during its hit
            // without breaking the walk.
            if (specialBlocks[x][y].empty()) continue;
            // An explosive under a scroll paper isn't told, since the paper answers for the cell.
            SpecialBlock* block = GetSpecialBlock({x, y});
            if (block != nullptr && block->GetHitMode() == SpecialHitMode::ByColor)
                block->HitBlock(position, TBlockColor::None);
        }
}

void SpecialBlockData::ResetSpecialHitFlag() {
    m_removed.clear();
    ForEach([](SpecialBlock& block) {
        if (block.OnlyHitOnce()) block.ResetHitFlag();
    });
}

// One grass among the eaten cells is enough for growth on the others. With (2,3), (2,4) and (3,4)
// eaten and grass at (2,4), new grass comes to (2,3) and (3,4). Without any grass among them the
// cells are just forgotten.
void SpecialBlockData::GenerateGrass() {
    if (!eatPointsForGrass || eatPointsForGrass->empty()) return;
    const SpecialBlock* grass = nullptr;
    for (Position eaten : *eatPointsForGrass) {
        const SpecialBlock* block = GetSpecialBlock(eaten);
        if (block == nullptr || block->GetSpecialType() != SpecialType::Grassland) continue;
        grass = block;
        break;
    }
    if (grass != nullptr) {
        const Position origin = grass->position;
        for (const Position eaten : *eatPointsForGrass)
            if (eaten != origin) AddGrass(eaten);
    }
    eatPointsForGrass->clear();
}

void SpecialBlockData::AddGrass(Position cell) {
    // Cells may be listed twice; checking first keeps a prepared grass from being used up on a
    // cell that has one.
    if (HasSameBlock(SpecialType::Grassland, cell)) return;
    std::unique_ptr<SpecialBlock> grass;
    if (m_grassToCome.empty()) {
        grass = SpecialBlockFactory::Create(SpecialType::Grassland);
    } else {
        grass = std::move(m_grassToCome.back());
        m_grassToCome.pop_back();
    }
    grass->position = cell;
    AddBlock(std::move(grass));
}

void SpecialBlockData::ClearGrass(Position position) {
    if (eatPointsForGrass) *eatPointsForGrass = {position};
}

// The target counts every cell, and grass already standing is subtracted on reading: 60 cells with
// 4 grass leave 56.
void SpecialBlockData::InitBlocks(int boardCells) {
    size_t count = 0;
    bool hasGrass = false;
    ForEach([&](SpecialBlock& block) {
        block.CreateBlock();
        ++count;
        hasGrass |= block.GetSpecialType() == SpecialType::Grassland;
    });
    m_removed.reserve(count);
    if (hasGrass && !eatPointsForGrass) PrepareGrass();
    grassCollectCount = boardCells;
}

// Makes one grass and one spare list slot for each cell, enough for grass to cover the whole
// board. AddGrass creates more if these run out.
void SpecialBlockData::PrepareGrass() {
    constexpr size_t EatenAtOnce = 4 * BoardColumns * BoardRows;  // a cell may be eaten several times
    eatPointsForGrass.emplace().reserve(EatenAtOnce);
    for (auto& column : specialBlocks)
        for (CellList& list : column) {
            list.reserve(list.size() + 1);
            m_grassToCome.push_back(SpecialBlockFactory::Create(SpecialType::Grassland));
        }
}

void SpecialBlockData::RefreshBlocksView() {
    ForEach([](SpecialBlock& block) {
        if (!block.OnlyRefreshBySelf()) block.RefreshView();
    });
}

// Different kinds may share an origin. Cells covered by a paper from elsewhere are not considered.
bool SpecialBlockData::HasPlaceFor(const SpecialBlock& block) const {
    if (!block.position.IsOnBoard()) return false;
    const CellList& list = specialBlocks[block.position.x][block.position.y];
    return std::none_of(list.begin(), list.end(), [&](const std::unique_ptr<SpecialBlock>& other) {
        return other->GetSpecialType() == block.GetSpecialType();
    });
}

void SpecialBlockData::CountOne(const SpecialBlock& block, int change) {
    m_count += change;
    m_countByKind[ToNumber(block.GetSpecialType())] += change;
}

// The count and the range pointer are taken before the move, which leaves `block` null. A refused
// block is destroyed on return.
bool SpecialBlockData::PlaceBlock(std::unique_ptr<SpecialBlock> block) {
    if (!HasPlaceFor(*block)) return false;
    block->levelBoard = m_board;
    CountOne(*block, 1);
    if (HasRange(block->GetSpecialType())) m_rangeBlocks.push_back(block.get());
    ListAt(block->position)->push_back(std::move(block));
    return true;
}

// Room is checked before the picture is made, so a refused block never appears. The block is not
// listed yet while CreateBlock runs, but it is by the time of OnAdded.
void SpecialBlockData::AddBlock(std::unique_ptr<SpecialBlock> block) {
    if (!HasPlaceFor(*block)) return;
    block->levelBoard = m_board;
    block->CreateBlock();
    block->RefreshView();
    SpecialBlock& added = *block;
    PlaceBlock(std::move(block));
    added.OnAdded();
}

// The block must still be alive, as its position is read. One already removed is no longer in the
// list, so a second call changes no count.
void SpecialBlockData::RemoveBlock(SpecialBlock* block) {
    CellList* list = ListAt(block->position);
    if (list == nullptr) return;
    const auto place = std::find_if(list->begin(), list->end(), [&](const auto& held) { return held.get() == block; });
    if (place == list->end()) return;
    block->DestroyBlock();
    CountOne(*block, -1);
    std::erase(m_rangeBlocks, block);
    // Moved out before the erase, which would otherwise free the block, perhaps in the middle of
    // its own hit.
    m_removed.push_back(std::move(*place));
    list->erase(place);
}

// A listed block must keep its position, because RemoveBlock finds it by that and the loop waits
// for the list to empty.
void SpecialBlockData::TryRemoveBlock(Position position) {
    CellList* list = ListAt(position);
    if (list == nullptr) return;
    while (!list->empty()) RemoveBlock(list->front().get());
}

// Blocks are freed at once here, not parked, so no block may call this from its own hit.
void SpecialBlockData::DestroyAllBlocks() {
    ForEach([](SpecialBlock& block) { block.DestroyBlock(); });
    m_count = 0;
    m_countByKind = {};
    m_rangeBlocks.clear();
    m_removed.clear();
    m_grassToCome.clear();
    for (auto& column : specialBlocks)
        for (CellList& list : column) list.clear();
}

/*
 * Answers the rules about a special block from one constant table, so blocks of a kind differ in
 * their data but not in these answers. The row number is the SpecialType value, and the same
 * number picks the kind's maker. A level file's class name is looked up in the table to get the
 * type, and the type's maker then builds the block. Copies take that path too, so a copy gets the
 * class registered for its kind at that moment.
 */
#include "leveldata/SpecialBlock.h"

#include <algorithm>
#include <array>

namespace {

// The table fills these fields by position. Seven of them are bools in a row, so a changed field
// order would still compile and quietly swap the rules.
struct Kind {
    std::string_view className;
    SpecialHitMode hitMode;
    bool canMove;
    bool canDrop;
    bool canResort;
    bool canHammerEat;
    bool onlyHitOnce;
    bool canHitOtherBlock;
    bool onlyRefreshBySelf;
};

// In the order of SpecialType.
constexpr std::array<Kind, 4> BlockKinds{{
    {"ScrollPaper", SpecialHitMode::ByPosition, false, false, false, true, true, false, false},
    {"Grassland", SpecialHitMode::None, true, true, true, true, false, true, true},
    {"Explosive", SpecialHitMode::ByColor, false, false, false, false, false, false, true},
    {"PaintBucket", SpecialHitMode::ByPosition, false, false, false, true, false, true, true},
}};

// The index is not checked, so the type must be one of the four listed.
const Kind& KindOf(SpecialType type) {
    return BlockKinds[ToNumber(type)];
}

// Built at the first call, so a Register that runs while other static objects are still being set
// up finds the array ready.
std::array<SpecialBlockFactory::Maker, BlockKinds.size()>& Makers() {
    static std::array<SpecialBlockFactory::Maker, BlockKinds.size()> makers;
    return makers;
}

}  // namespace

SpecialHitMode SpecialBlock::GetHitMode() const {
    return KindOf(m_type).hitMode;
}
bool SpecialBlock::CanMove() const {
    return KindOf(m_type).canMove;
}
bool SpecialBlock::CanDrop() const {
    return KindOf(m_type).canDrop;
}
bool SpecialBlock::CanResort() const {
    return KindOf(m_type).canResort;
}
bool SpecialBlock::CanHammerEat() const {
    return KindOf(m_type).canHammerEat;
}
bool SpecialBlock::OnlyHitOnce() const {
    return KindOf(m_type).onlyHitOnce;
}
bool SpecialBlock::CanHitOtherBlock() const {
    return KindOf(m_type).canHitOtherBlock;
}
bool SpecialBlock::OnlyRefreshBySelf() const {
    return KindOf(m_type).onlyRefreshBySelf;
}

// A scroll paper goes by its points alone: until CoverDownTo or a copy fills them, it covers not
// even its origin.
bool SpecialBlock::InBlockRange(Position cell) const {
    if (m_type != SpecialType::ScrollPaper) return cell == position;
    return std::find(points.begin(), points.end(), cell) != points.end();
}

// The board is left out: the copy belongs to no level until a list places it.
std::unique_ptr<SpecialBlock> SpecialBlock::CopyData() const {
    std::unique_ptr<SpecialBlock> copy = SpecialBlockFactory::Create(m_type);
    copy->position = position;
    copy->hp = hp;
    copy->color = color;
    copy->points = points;
    return copy;
}

// With the origin at row 6, 5 hit points and a last row of 8, the points are rows 6, 7 and 8 and
// hp becomes 3. An origin below the last row leaves no points and 0 hp.
void SpecialBlock::CoverDownTo(int lastRow) {
    points.clear();
    for (int y = position.y; y <= lastRow && static_cast<int>(points.size()) < hp; ++y)
        points.emplace_back(position.x, y);
    // Only after the loop, which still needs the old value as its limit.
    hp = static_cast<int>(points.size());
}

void SpecialBlockFactory::Register(SpecialType type, Maker maker) {
    Makers()[ToNumber(type)] = std::move(maker);
}

std::unique_ptr<SpecialBlock> SpecialBlockFactory::Create(SpecialType type) {
    const Maker& maker = Makers()[ToNumber(type)];
    return maker ? maker() : std::make_unique<SpecialBlock>(type);
}

// The name must match exactly, letter case included.
std::unique_ptr<SpecialBlock> SpecialBlockFactory::Create(std::string_view className) {
    for (size_t type = 0; type < BlockKinds.size(); ++type)
        if (BlockKinds[type].className == className) return Create(static_cast<SpecialType>(type));
    return nullptr;
}

std::string_view SpecialBlockFactory::ClassName(SpecialType type) {
    return KindOf(type).className;
}

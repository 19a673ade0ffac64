/*
 * Compares boards by a number and scores the swaps that a board offers. EstimateAIScore goes over
 * pairs of neighbours, takes the worth of their kinds from RatePair, and tries the swap in the
 * grid itself to see what CountTowardTarget finds. The colour and the number still to collect both
 * come from the first slot not finished, so they belong together. A level must be loaded, as the
 * required counts are read from it.
 */
#include "board/BoardRating.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "board/MatchSearch.h"

namespace {

// What the kinds of two neighbours are worth as a swap; none when they can't be swapped for anything.
std::optional<int> RatePair(TSpecialBlock kind, TSpecialBlock other) {
    constexpr int TwoSpecials = 200;
    constexpr int ColorBomb = 100;
    using enum TSpecialBlock;
    for (TSpecialBlock* special : {&kind, &other})
        if (*special == TimeBomb || *special == RandomBox || *special == RandomItemBox) *special = Normal;
    // None makes the caller skip the pair altogether, while 0 still has the swap tried for the
    // target.
    if (kind == other && (kind == WenXiang || kind == Bee || kind == PaintBucket)) return std::nullopt;
    const bool combines = (kind == other || (kind != WenXiang && other != WenXiang)) && kind != Bee && other != Bee;
    if (!combines) return 0;
    if (kind != Normal && other != Normal) return TwoSpecials;
    // The order matters: a normal piece beside a rainbow gives 100, a rainbow beside a normal one
    // 0. EstimateAIScore can meet the pair from either cell.
    return other == Rainbow ? ColorBomb : 0;
}

}  // namespace

int BoardRating::CalcAICode() const {
    int code = 0;
    // A piece with colour number 3 adds 9 at (1,2) and also at (2,1), so equal codes do not prove
    // equal boards.
    for (const Position cell : UsedCells())
        if (const LogicBlock* block = m_board.GetBlock(cell)) code += ToNumber(block->m_color) * (cell.x + cell.y);
    return code;
}

int BoardRating::EstimateAIScore() const {
    constexpr int CompletesTarget = 999;
    int result = 0;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_board.GetBlock(cell);
        if (block == nullptr || !block->SelectAble() || block->m_color > TBlockColor::NotInUse) continue;
        for (const TDirection dir : StraightDirections) {
            const Position neighbour = GoTo(cell, dir);
            const LogicBlock* other = neighbour.IsOnBoard() ? m_board.GetBlock(neighbour) : nullptr;
            if (other == nullptr || !other->SelectAble()) continue;
            const std::optional<int> pair = RatePair(block->special, other->special);
            if (!pair) continue;
            result = std::max(result, *pair);
            if (m_board.GetBlockColor(cell) == m_board.GetBlockColor(neighbour)) continue;

            m_board.ExchangeBlock(cell, neighbour);
            const int collected = CountTowardTarget(neighbour) + CountTowardTarget(cell);
            // Undone before the result is used, so that the return below leaves the grid as it was
            // found.
            m_board.ExchangeBlock(cell, neighbour);
            if (collected == GetUnFinishedCountToCollect()) return CompletesTarget;
        }
    }
    return result;
}

// What a match through the cell would add to the first target not met.
int BoardRating::CountTowardTarget(Position searched) const {
    MatchCells cells;
    MatchResult match;
    if (!m_board.Search->CheckEatLine(searched, cells, match)) return 0;
    const TBlockColor target = GetUnFinishedCollectColor();
    int count = 0;
    for (int i = 0; i < match.sameColorCount; ++i) {
        const Position cell = cells[i];
        const LogicBlock* block = m_board.GetBlock(cell);
        // A cell counts once, whether its jelly has one layer or two.
        if (target == TBlockColor::Jelly)
            count += m_level.CheckFlag(cell.x, cell.y, GridFlag::Jelly | GridFlag::JellyDouble);
        else if (GameUitil::IsPlainColor(target))
            count += block != nullptr && block->m_color == target;
    }
    return count;
}

int BoardRating::FirstUnfinishedSlot() const {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (m_board.IsUnfinished(slot)) return slot;
    return -1;
}

TBlockColor BoardRating::GetUnFinishedCollectColor() const {
    const int slot = FirstUnfinishedSlot();
    return slot < 0 ? TBlockColor::None : m_level.CollectColors[slot];
}

int BoardRating::GetUnFinishedCountToCollect() const {
    const int slot = FirstUnfinishedSlot();
    // With 20 required and 17 collected, 3 are left.
    return slot < 0 ? 0 : m_host.LoadedLevel()->CollectCount[slot] - m_level.CollectCount[slot];
}

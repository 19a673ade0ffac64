/*
 * Picks the landing cell of a flying bomb by points. ChooseTarget scans the board, drops what
 * CanLandOn refuses and keeps the best cells near the start and far from it, with points from
 * GetFlyBomScore. One of the best is drawn, and AimBelowNut moves the aim if a nut stands there,
 * which can start the choice anew with that cell excepted. Bombs in flight are known by the
 * FlyBomb mark on their targets, so the mark has to be set before the next bomb chooses.
 */
#include "board/FlyBombAim.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"

namespace {

// Candidates for a landing; a better score drops the ones found before.
struct BestCells {
    int score = 0;
    PositionList cells;

    // Equal scores gather, so the list holds the best cells so far in the order of the scan.
    void Offer(Position cell, int itsScore) {
        if (itsScore < score) return;
        if (itsScore > score) cells.Clear();
        score = itsScore;
        cells.Add(cell);
    }
};

}  // namespace

Position FlyBombAim::GetFlyBombTarget(Position startPos) const {
    PositionList excepted;
    return ChooseTarget(startPos, excepted);
}

Position FlyBombAim::ChooseTarget(Position startPos, PositionList& excepted) const {
    constexpr int NearDistanceSquared = 5 * 5;
    constexpr int IdleSteps = 5;
    BestCells nearCells;
    BestCells farCells;
    PositionList worthless;
    for (const Position cell : UsedCells()) {
        if (!CanLandOn(cell, startPos) || excepted.Contains(cell)) continue;
        const int score = GetFlyBomScore(cell.x, cell.y);
        // Cells below one point are a last resort, drawn from only when no other cell scores.
        if (score < 1)
            worthless.Add(cell);
        else if (Position::GetSqrtDistance(cell, startPos) <= NearDistanceSquared)
            nearCells.Offer(cell, score);
        else
            farCells.Offer(cell, score);
    }

    Position target = startPos;
    // On a tie the far cells win: 10 against 10 goes far, while 12 near against 10 far stays near.
    // A distance of exactly 5 is still near.
    const bool takesFar = !farCells.cells.Empty() && farCells.score >= nearCells.score;
    const PositionList& best = takesFar ? farCells.cells : nearCells.cells;
    if (!best.Empty()) {
        // Cells where nothing has happened for long come first.
        PositionList idle;
        for (const Position cell : best)
            if (m_board.Grid(cell).noActionStep >= IdleSteps) idle.Add(cell);
        target = PickOne(idle.Empty() ? best : idle);
    } else if (!worthless.Empty()) {
        target = PickOne(worthless);
    }
    return AimBelowNut(startPos, target, excepted);
}

// A nut is not hit but brought down: the bomb lands below it, or elsewhere where nothing below can be hit.
Position FlyBombAim::AimBelowNut(Position startPos, Position target, PositionList& excepted) const {
    const LogicBlock* block = m_board.GetBlock(target);
    if (!m_level.IsNutStage() || block == nullptr || block->special != TSpecialBlock::Nut) return target;

    PositionList below;
    // y grows downwards, so this walks down the nut's column to the end of the board. A hole or a
    // cell that another bomb has taken is passed over and doesn't end the search.
    for (int y = target.y + 1; y <= BlockYEnd; ++y) {
        const Position cell{target.x, y};
        const LogicBlock* under = m_board.GetBlock(cell);
        if (m_level.GridData[cell.x][cell.y] == 0 || m_board.Grid(cell).hitBy == HitType::FlyBomb ||
            m_level.CheckFlag(cell.x, cell.y, GridFlag::ChocolateMachine | GridFlag::JetBottle))
            continue;
        // Without a piece the cell counts only if IsIndirectionEatGrid accepts it; a further nut
        // doesn't count, as a hit would not clear it.
        const bool canBeHit =
            under == nullptr ? m_board.IsIndirectionEatGrid(cell.x, cell.y) : under->special != TSpecialBlock::Nut;
        if (canBeHit) below.Add(cell);
    }
    if (!below.Empty()) return PickOne(below);
    // Ends the recursion. ChooseTarget skips excepted cells but falls back to startPos, and a nut
    // on that cell would lead here again without end.
    if (excepted.Contains(target)) return target;
    excepted.Add(target);
    return ChooseTarget(startPos, excepted);
}

bool FlyBombAim::CanLandOn(Position cell, Position startPos) const {
    if (m_level.GridData[cell.x][cell.y] == 0 || m_board.Grid(cell).hitBy == HitType::FlyBomb) return false;
    if (cell == startPos) return false;
    const LogicBlock* block = m_board.GetBlock(cell);
    // The checks that follow ask about the piece or its cover and are not made for a cell without
    // a piece.
    if (block == nullptr) return true;
    return block->hitBy != HitType::FlyBomb && !block->IsDroping() && !block->IsEating() &&
           block->special != TSpecialBlock::Flame && !m_level.CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) &&
           !m_board.IsBehindClosedDoor(cell) && !m_board.IsShielded(cell);
}

// The list must not be empty. Even a single candidate takes a draw, so skipping the call for it
// would change what the board draws later.
Position FlyBombAim::PickOne(const PositionList& cells) const {
    return cells[m_board.m_gameSeed.Next(0, cells.Count())];
}

// A key still to be collected, on a jelly cell that is itself a target, gives 15 for the cell, no
// bonus and the greater of 25 and 15, so 40.
int FlyBombAim::GetFlyBomScore(int x, int y) const {
    const PieceScore piece = ScorePiece({x, y});
    const CellScore cell = ScoreCell({x, y});
    return cell.value + piece.bonus + std::max(piece.value, cell.target);
}

FlyBombAim::PieceScore FlyBombAim::ScorePiece(Position p) const {
    const LogicBlock* block = m_board.GetBlock(p);
    if (block == nullptr) return {};
    const TSpecialBlock special = block->special;
    const bool isLocked = block->CurState() == BlockState::Locked;
    const int urgentTimeBomb = m_level.StepLimit == 1 ? 5 : 30;
    // An urgent time bomb is worth 30 points, but only 5 at a StepLimit of 1.
    const bool isUrgent = special == TSpecialBlock::TimeBomb && block->TimeBombCountDown <= 3;

    // A piece that is still to be collected puts its worth into value, which competes with the
    // cell's target. Other pieces use bonus, which is added on top.
    if (block->CollectIndex >= 0 && m_board.IsUnfinished(block->CollectIndex)) {
        if (special == TSpecialBlock::Normal) {
            if (isLocked) return {0, 6};
            if (!m_level.HasSpecialCollect) return {0, 5};
            // The condition is both tests together: 6 for a cyan jet piece, 2 for any other plain
            // piece.
            return {0, block->m_color == TBlockColor::Cyan && block->IsJetBlock ? 6 : 2};
        }
        if (special == TSpecialBlock::Rainbow) return {0, 0};
        if (GameUitil::IsBomb(special)) return {0, 2};
        if (special == TSpecialBlock::WenXiang) return {0, 8};
        if (special == TSpecialBlock::Key) return {0, 25};
        return {0, isUrgent ? urgentTimeBomb : 10};
    }

    if (isLocked) return {5, 0};
    int bonus = 0;
    if (special != TSpecialBlock::Normal && !GameUitil::IsBomb(special))
        bonus = isUrgent ? urgentTimeBomb : special == TSpecialBlock::Key ? 25 : 5;
    // Grassland takes one point off, so a plain piece on grass with nothing else on it gets -1 and
    // ends among the worthless cells.
    return {bonus - HasSpecialBlock(SpecialType::Grassland, p), 0};
}

FlyBombAim::CellScore FlyBombAim::ScoreCell(Position p) const {
    const auto has = [&](GridFlag flag) { return m_level.CheckFlag(p.x, p.y, flag); };
    const bool hasJelly = has(GridFlag::Jelly | GridFlag::JellyDouble);
    if (m_board.Grid(p).IsCollectTarget) {
        if (has(GridFlag::JetBottle)) return {0, 10};
        return {hasJelly ? 15 : 0, 15};
    }
    if (has(GridFlag::JetBottle)) return {5, 0};

    const bool hidesBlock = m_level.HiddenBlocks != nullptr && m_level.HiddenBlocks->InRange(p.x, p.y);
    const bool hasBucket = HasSpecialBlock(SpecialType::PaintBucket, p);
    // Flags count as 0 or 1. Chocolate is masked out of the first term so that it isn't counted
    // twice: with jelly it makes 5 + 7 = 12, or 13 if it is single jelly within the range of
    // HiddenBlocks.
    int value = 5 * (has(HitFromBeside & ~GridFlag::Chocolate) + hasJelly) + 7 * has(GridFlag::Chocolate) +
                (hidesBlock && has(GridFlag::Jelly)) + 10 * hasBucket;
    // While GetGrassCollectCount is not zero, a cell without grass gains 10, and one with grass
    // gains 1 if it has a bucket or an obstacle hit from beside.
    if (m_level.specialBlockData != nullptr && m_level.specialBlockData->GetGrassCollectCount() != 0) {
        if (!HasSpecialBlock(SpecialType::Grassland, p))
            value += 10;
        else
            value += hasBucket || has(HitFromBeside);
    }
    return {value, 0};
}

bool FlyBombAim::HasSpecialBlock(SpecialType type, Position p) const {
    return m_level.specialBlockData != nullptr && m_level.specialBlockData->HasSameBlock(type, p);
}

// Flying bombs: where they fly, and what happens where they land.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// While one of these runs, a flying bomb starts at once.
bool HurriesBombs(TSpecialEffect effect) {
    switch (effect) {
        case TSpecialEffect::EEatAColorNDFlyBomb:
        case TSpecialEffect::EEatAColor:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAllByFlame:
        case TSpecialEffect::EAllDirBig:
            return true;
        default:
            return false;
    }
}

// Candidates for a landing; a better score drops the ones found before.
struct BestCells {
    int score = 0;
    PositionList cells;

    void Offer(Position cell, int itsScore) {
        if (itsScore < score) return;
        if (itsScore > score) cells.Clear();
        score = itsScore;
        cells.Add(cell);
    }
};

}  // namespace

void GameArea::StartFlyBomb(Position starPos, float dely, TSpecialBlock flySpecial) {
    if (IsGameType()) {
        if (HurriesBombs(m_host.GetCurSpecialEffect()))
            dely = 0;
        else if (m_host.GetCurSpecialEffect() == TSpecialEffect::ENone)
            m_host.SetSpecialEffectState(TSpecialEffect::EFlyBomb, 0);
    }
    if (flySpecial == TSpecialBlock::FlyBomb) {
        // Each of the three marks its target before the next one looks, and CanLandOn refuses
        // marked cells, so they go to different cells as long as there are any.
        for (int i = 0; i < 3; ++i) StartFlyBomb(starPos, 0, TSpecialBlock::Normal);
        return;
    }

    const Position target = GetFlyBombTarget(starPos);
    if (!target.IsAvailable()) return;
    MarkHit(target, HitType::FlyBomb);

    const LogicBlock* start = GetBlock(starPos);
    const TBlockColor color = start == nullptr ? TBlockColor::None : start->m_color;
    if (IsGameType()) {
        m_view.PlayFlyBomb(starPos, target, color, flySpecial, dely);
        m_host.HoldEffect(m_flyBombDuration);
    }
    const float landing = dely + m_flyBombDuration;
    AddFlyBombCollect(landing, "FlyBomb", target);
    LandFlyBomb(target, landing, flySpecial, color);
}

void GameArea::LandFlyBomb(Position target, float landing, TSpecialBlock carried, TBlockColor color) {
    const auto effect = [&](std::string_view name, std::string_view sound) {
        m_view.AddGridParticleEffect(name, sound, target, landing, color);
    };
    const auto sendRays = [&] {
        // The landing cell is hit on its own before the rays. With eatSpecial off, a special piece
        // there is eaten without going off; onlyChangeGridOnce keeps a further hit of that sort
        // from counting again.
        EatBlock(target, {.delay = landing, .onlyChangeGridOnce = true, .eatSpecial = false});
        EatRays(carried, color, target, landing, false);
    };
    switch (carried) {
        case TSpecialBlock::Normal:
            effect(CapsConfig::PlaneBomb, "BlockBomb");
            return FlyBombExplode(target, landing, false);
        case TSpecialBlock::EatLineDir0:
            effect(CapsConfig::LineDir0BombEffect, "LineBomb");
            return sendRays();
        case TSpecialBlock::EatLineDir1:
            effect(CapsConfig::LineDir1BombEffect, "LineBomb");
            return sendRays();
        case TSpecialBlock::XBomb:
            effect(CapsConfig::LineXBombEffect, "BombX");
            return sendRays();
        case TSpecialBlock::Bomb:
            effect(CapsConfig::BombEffect, "BlockBomb");
            return BombExplode(target, 2, 2, landing, false);
        default:
            return;
    }
}

void GameArea::FlyBombExplode(Position position, float delay, bool onlyChangeGridOnce) {
    if (!CheckPosAvailable(position)) return;
    // The mark has to come first: HitToEatBlock reads hitBy, and a piece with onlyHitByBomb set
    // loses no hit without it.
    MarkHit(position, HitType::FlyBomb);
    EatBlock(position, {.effect = CapsConfig::EatEffect, .delay = delay, .onlyChangeGridOnce = onlyChangeGridOnce});
}

void GameArea::AddFlyBombCollect(float dely, std::string_view effectName, Position pos) {
    const int slot = GameUitil::FindCollectSlot(*PlayingStageData, TBlockColor::FlyBomb);
    if (slot < 0) return;
    if (!IsGameType()) return m_host.AddCollect(pos, slot, effectName);
    // The lambda copies just the string_view, so the text behind effectName must outlive the
    // delay; StartFlyBomb passes a literal, which does.
    m_host.AddDelayFunc(dely, [host = &m_host, pos, slot, effectName] { host->AddCollect(pos, slot, effectName); });
}

bool GameArea::CanLandOn(Position cell, Position startPos) const {
    if (PlayingStageData->GridData[cell.x][cell.y] == 0 || Grid(cell).hitBy == HitType::FlyBomb) return false;
    if (cell == startPos || m_flyBombTargetExceptList.Contains(cell)) return false;
    const LogicBlock* block = GetBlock(cell);
    if (block == nullptr) return true;
    // The piece is asked for its mark too, since it can move away from the cell where it was
    // marked. One that is falling or being eaten may be gone when the bomb lands.
    return block->hitBy != HitType::FlyBomb && !block->IsDroping() && !block->IsEating() &&
           block->special != TSpecialBlock::Flame &&
           !PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) && !IsBehindClosedDoor(cell) &&
           !IsShielded(cell);
}

Position GameArea::PickOne(const PositionList& cells) {
    // The list must not be empty; the callers below test that first. The draw comes from
    // m_gameSeed, which also gives new pieces their colours, so an extra pick changes the pieces
    // that follow.
    return cells[m_gameSeed.Next(0, cells.Count())];
}

Position GameArea::GetFlyBombTarget(Position startPos) {
    // GetSqrtDistance gives the square of the distance, so the limit is squared too: 3 across and
    // 4 down make 25 and still count as near, 4 and 4 make 32 and are far.
    constexpr int NearDistanceSquared = 5 * 5;
    constexpr int IdleSteps = 5;
    BestCells nearCells;
    BestCells farCells;
    PositionList worthless;
    for (const Position cell : UsedCells()) {
        if (!CanLandOn(cell, startPos)) continue;
        const int score = GetFlyBomScore(cell.x, cell.y);
        if (score < 1)
            worthless.Add(cell);
        else if (Position::GetSqrtDistance(cell, startPos) <= NearDistanceSquared)
            nearCells.Offer(cell, score);
        else
            farCells.Offer(cell, score);
    }

    // Stays the start when no cell can be landed on, so the bomb then comes down where it started.
    Position target = startPos;
    // At equal scores the far cells win: 15 near and 15 far go far, while 16 near stays near.
    const bool takesFar = !farCells.cells.Empty() && farCells.score >= nearCells.score;
    const PositionList& best = takesFar ? farCells.cells : nearCells.cells;
    if (!best.Empty()) {
        // Cells where nothing has happened for long come first.
        PositionList idle;
        // CountMove raises noActionStep with each move and ProcessEatChanges sets it back to 0, so
        // a cell is idle from five moves without a change.
        for (const Position cell : best)
            if (Grid(cell).noActionStep >= IdleSteps) idle.Add(cell);
        target = PickOne(idle.Empty() ? best : idle);
    } else if (!worthless.Empty()) {
        target = PickOne(worthless);
    }
    return AimBelowNut(startPos, target);
}

// A nut is not hit but brought down: the bomb lands below it, or elsewhere where nothing below can be hit.
Position GameArea::AimBelowNut(Position startPos, Position target) {
    const LogicBlock* block = GetBlock(target);
    if (!PlayingStageData->IsNutStage() || block == nullptr || block->special != TSpecialBlock::Nut) return target;

    PositionList below;
    for (int y = target.y + 1; y <= BlockYEnd; ++y) {
        const Position cell{target.x, y};
        const LogicBlock* under = GetBlock(cell);
        if (PlayingStageData->GridData[cell.x][cell.y] == 0 || Grid(cell).hitBy == HitType::FlyBomb ||
            PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::ChocolateMachine | GridFlag::JetBottle))
            continue;
        // An empty cell is worth a bomb only if IsIndirectionEatGrid accepts it. Another nut is
        // left out, as hitting it wouldn't bring it down either.
        const bool canBeHit =
            under == nullptr ? IsIndirectionEatGrid(cell.x, cell.y) : under->special != TSpecialBlock::Nut;
        if (canBeHit) below.Add(cell);
    }
    if (!below.Empty()) return PickOne(below);
    // Ends the search. CanLandOn refuses listed cells, so a listed target can only be the start
    // itself, handed back because nothing else was left.
    if (m_flyBombTargetExceptList.Contains(target)) return target;

    // The new search passes over this nut. It may come to another nut with nothing to hit below,
    // but the list grows by one cell each time, so it ends. The list is cleared once the choice is
    // made, ready for the next bomb.
    m_flyBombTargetExceptList.Add(target);
    const Position other = GetFlyBombTarget(startPos);
    m_flyBombTargetExceptList.Clear();
    return other;
}

int GameArea::GetFlyBomScore(int x, int y) const {
    const PieceScore piece = ScorePiece({x, y});
    const CellScore cell = ScoreCell({x, y});
    // The piece's value and the cell's target compete, the rest adds up. A key still to be
    // collected, {0, 25}, on a target cell with jelly, {15, 15}, gives 15 + 0 + max(25, 15) = 40.
    return cell.value + piece.bonus + std::max(piece.value, cell.target);
}

GameArea::PieceScore GameArea::ScorePiece(Position p) const {
    const LogicBlock* block = GetBlock(p);
    if (block == nullptr) return {};
    const TSpecialBlock special = block->special;
    const bool isLocked = block->CurState() == BlockState::Locked;
    // An urgent time bomb, with a count-down of 3 or less, is worth 30, the most a piece can give,
    // but just 5 when StepLimit is 1.
    const int urgentTimeBomb = PlayingStageData->StepLimit == 1 ? 5 : 30;
    const bool isUrgent = special == TSpecialBlock::TimeBomb && block->TimeBombCountDown <= 3;

    // A piece the level still collects scores through value, which competes with the cell's
    // target; others score through bonus, which is added to it.
    if (block->CollectIndex >= 0 && IsUnfinished(block->CollectIndex)) {
        if (special == TSpecialBlock::Normal) {
            if (isLocked) return {0, 6};
            if (!PlayingStageData->HasSpecialCollect) return {0, 5};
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
    // The bool counts as 1: a plain piece on grassland gives -1, which can bring the cell below 1
    // and so among the worthless ones.
    return {bonus - HasSpecialBlock(SpecialType::Grassland, p), 0};
}

GameArea::CellScore GameArea::ScoreCell(Position p) const {
    const StageData& level = *PlayingStageData;
    const auto has = [&](GridFlag flag) { return level.CheckFlag(p.x, p.y, flag); };
    const bool hasJelly = has(GridFlag::Jelly | GridFlag::JellyDouble);
    if (Grid(p).IsCollectTarget) {
        if (has(GridFlag::JetBottle)) return {0, 10};
        return {hasJelly ? 15 : 0, 15};
    }
    if (has(GridFlag::JetBottle)) return {5, 0};

    const bool hidesBlock = level.HiddenBlocks != nullptr && level.HiddenBlocks->InRange(p.x, p.y);
    const bool hasBucket = HasSpecialBlock(SpecialType::PaintBucket, p);
    // The tests count as 0 or 1. Chocolate is masked out of the first term, or it would score 5 +
    // 7 = 12 in place of 7. Jelly together with another obstacle from HitFromBeside makes 5 * 2 =
    // 10, and 20 with a bucket.
    int value = 5 * (has(HitFromBeside & ~GridFlag::Chocolate) + hasJelly) + 7 * has(GridFlag::Chocolate) +
                (hidesBlock && has(GridFlag::Jelly)) + 10 * hasBucket;
    if (level.specialBlockData != nullptr && level.specialBlockData->GetGrassCollectCount() != 0) {
        // While there is grass to collect, a cell without grassland gains 10; one that has it
        // gains 1, and just for a bucket or an obstacle.
        if (!HasSpecialBlock(SpecialType::Grassland, p))
            value += 10;
        else
            value += hasBucket || has(HitFromBeside);
    }
    return {value, 0};
}

bool GameArea::HasSpecialBlock(SpecialType type, Position p) const {
    // False in a level without specialBlockData, so the scoring needs no null test of its own
    // before asking.
    return PlayingStageData->specialBlockData != nullptr && PlayingStageData->specialBlockData->HasSameBlock(type, p);
}

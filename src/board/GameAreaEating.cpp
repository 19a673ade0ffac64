// The life of a hit: what a cell and its piece make of it, the change of the cell when its time has come, and the eat
// of the piece.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// A hit that comes so shortly after the start of a piece's eat changes nothing on the piece.
constexpr float SameTime = 0.05f;

}  // namespace

void GameArea::EatBlock(Position position, const EatHit& hit) {
    if (!CheckPosAvailable(position)) return;
    // A blast that reaches a cell from two sides counts once there.
    if (hit.onlyChangeGridOnce && std::exchange(Grid(position).hasChangedByEat, true)) return;
    // What lies over the piece, or around it, may take the hit in its place.
    const HitTarget target = TargetOfHit(position);
    if (target == HitTarget::Nothing) return;
    const auto changeCell = [&](LogicBlock* with) { AddDelayProceedGrid(position.x, position.y, hit.delay, with); };
    if (target == HitTarget::Cell) return changeCell(nullptr);

    LogicBlock& block = *GetBlock(position);
    if (block.special == TSpecialBlock::Flame) return changeCell(&block);

    const bool comesTooLate = block.m_eatStartTime <= CurTime + hit.delay + SameTime;
    if (SepcialDropConfig::Of(block.special).changeSkin && block.specialHitCount == 0) {
        // It is about to change. What it changes into takes the further hits.
        if (!comesTooLate) {
            block.Eat(hit.delay);
            ProcessSpecialWhenHit(position);
        }
        ++block.hittingCount;
        return;
    }
    // A piece that moves, or is gone by then, leaves the hit to its cell.
    const bool firstEat = !block.IsEating();
    if (block.CurState() == BlockState::Moving || (!firstEat && comesTooLate)) return changeCell(nullptr);

    // One that takes several hits only shows this one.
    if (!HitToEatBlock(block)) {
        block.SetEatEffect(hit.effect, hit.audio, hit.anim);
        if (block.special == TSpecialBlock::SuperVirus) HitSuperVirus(position);
        if (block.special == TSpecialBlock::Syrup) HitSyrup(position, hit.delay);
        return;
    }
    // It goes: it counts for the level, a special one goes off, and the layers of its cell are hit too.
    if (firstEat) block.SetEatEffect(hit.effect, hit.audio, hit.anim);
    block.Eat(hit.delay);
    ProcessSpecialWhenHit(position);
    if (hit.eatSpecial) Detonate(block, position, hit.delay, hit.onlyChangeGridOnce, firstEat);
    changeCell(&block);
}

GameArea::HitTarget GameArea::TargetOfHit(Position p) const {
    const LogicBlock* block = GetBlock(p);
    if (block == nullptr) return IsBehindClosedDoor(p) ? HitTarget::Nothing : HitTarget::Cell;
    // A shield and a collect box take the hit themselves; a treasure box opens to keys alone.
    if (IsShielded(p) || PlayingStageData->CheckFlag(p.x, p.y, GridFlag::CollectBox)) return HitTarget::Cell;
    if (IsHeldInBox(p) || IsBehindClosedDoor(p)) return HitTarget::Nothing;
    return block->special == TSpecialBlock::Nut ? HitTarget::Cell : HitTarget::Piece;
}

// True when the piece is to be eaten now.
bool GameArea::HitToEatBlock(LogicBlock& block) {
    ++block.hittingCount;
    if (block.special == TSpecialBlock::Normal) return true;

    const SepcialDropConfig& config = SepcialDropConfig::Of(block.special);
    if (config.successionHit || !block.HasBeenHit) {
        const bool byBomb = block.hitBy == HitType::LineBomb || block.hitBy == HitType::Bomb ||
                            block.hitBy == HitType::Rainbow || block.hitBy == HitType::FlyBomb;
        if ((byBomb || !config.onlyHitByBomb) && block.specialHitCount > 0) {
            --block.specialHitCount;
            block.HasBeenHit = true;
        }
    }
    return block.specialHitCount == 0;
}

void GameArea::AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block) {
    const DelayProceedGrid change{x, y, CurTime + delay, block};
    if (delay == 0)
        ProcessEatChanges(change);
    else if (PlayingStageData->GridData[x][y] != 0)
        m_delayProcessGridSet.Push(change);
}

void GameArea::ProcessDelayProcessGrid() {
    m_delayProcessGridSet.MakeDue(CurTime, [this](const DelayProceedGrid& change) { ProcessEatChanges(change); });
}

void GameArea::ProcessEatChanges(const DelayProceedGrid& processGrid) {
    const Position cell{processGrid.x, processGrid.y};
    if (PlayingStageData->GridData[cell.x][cell.y] == 0) return;

    SpecialBlockData* specialBlocks = SpecialBlocks();
    const bool absorbed = specialBlocks != nullptr && specialBlocks->HitPosition(cell, TBlockColor::None);
    if (!absorbed && !HitCellObstacle(cell)) {
        // A change that had to wait may find its piece gone, and perhaps at work elsewhere on the board.
        LogicBlock* block = GetBlock(cell) == processGrid.block ? processGrid.block : nullptr;
        if (block == nullptr || block->IsRealEat)
            HitJelly(cell);
        else
            HitPiece(*block, processGrid);
    }
    Grid(cell).noActionStep = 0;
    RefreshGridData(cell.x, cell.y);
}

// Hits the obstacle on top of the cell; false when there is none, and the hit goes on to the piece and the jelly.
bool GameArea::HitCellObstacle(Position p) {
    if (PlayingStageData->CheckFlag(p.x, p.y, GridFlag::Cage)) return HitCage(p), true;
    if (IsGameType() && PlayingStageData->CheckFlag(p.x, p.y, GridFlag::Chocolate)) ++m_host.m_eatCreameCount;
    return HitObstacle(p, TBlockColor::None, false).has_value();
}

void GameArea::HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid) {
    const Position cell{processGrid.x, processGrid.y};
    const bool isObstacle = block.special != TSpecialBlock::Rainbow && !SepcialDropConfig::Of(block.special).hasColor;
    block.IsRealEat = true;
    if (isObstacle) return HitObstaclePiece(block, cell);

    if (block.special == TSpecialBlock::Key) HitTreasureBox();
    if (block.special == TSpecialBlock::RandomItemBox) HitRandomItemBox(cell);
    HitJelly(cell);
    EatAround(cell.x, cell.y, processGrid);
}

void GameArea::HitObstaclePiece(const LogicBlock& block, Position p) {
    switch (block.special) {
        case TSpecialBlock::WenXiang:
            return HitWenXiang(p);
        case TSpecialBlock::Bee:
            return HitBee(p.x, p.y);
        case TSpecialBlock::SuperVirus:
            return HitSuperVirus(p);
        case TSpecialBlock::Syrup:
            return HitSyrup(p, 0);
        case TSpecialBlock::Flame:
            return HitFlame(p);
        default:
            return;
    }
}

void GameArea::ProcessEatUpdate() {
    if (EatingBlockCount < 1 || CurTime < m_nextEatTime) return;
    m_nextEatTime = Never;
    bool anyEnded = false;
    for (const Position cell : m_eaten) {
        LogicBlock* block = GetBlock(cell);
        const double passed = CurTime - block->m_eatStartTime;
        if (passed > 0) {
            if (PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Cage)) {
                HitCage(cell);
                continue;
            }
            if (!block->HasBeenCollected) {
                block->HasBeenCollected = true;
                if (IsGameType())
                    m_host.PlayEatEffect(static_cast<GameBlock&>(*block), cell.x, cell.y);
                else
                    m_host.AddCollect(cell, block->CollectIndex, "");
            }
        }
        if (passed > block->EatDuration) {
            --EatingBlockCount;
            if (IsGameType()) m_host.OnBlockEated(static_cast<GameBlock&>(*block), cell.x, cell.y);
            FinishEat(*block, cell);
            anyEnded = true;
        } else {
            const double next = block->m_eatStartTime + (passed > 0 ? block->EatDuration - ForecastMargin : 0);
            m_nextEatTime = std::min(m_nextEatTime, next);
        }
    }
    if (anyEnded) m_needProcessDropDownEnd = true;
}

void GameArea::FinishEat(const LogicBlock& block, Position p) {
    if (SepcialDropConfig::Of(block.special).changeSkin) return ChangeEatenPiece(block.special, p);
    if (block.special == TSpecialBlock::Normal && PlayingStageData->CheckFlag(p.x, p.y, GridFlag::FishBirth))
        return HitFishBirth(p);
    MakeBlockFree(p);
}

// A virus or a random box turns into what comes next, and takes the hits that came while it was being eaten.
void GameArea::ChangeEatenPiece(TSpecialBlock special, Position p) {
    SpecialCounter& counter = GetSpecialCounter(special);
    counter.AddScheduled(-1);
    if (special == TSpecialBlock::FissionVirus) HitFissionVirus(p);
    if (special == TSpecialBlock::Virus) HitVirus(p);
    if (special == TSpecialBlock::RandomBox) HitRandomBox(p);

    if (m_host.IsStageFinish()) return MakeBlockFree(p);
    const LogicBlock* block = GetBlock(p);
    if (block != nullptr && block->hittingCount > 1) EatBlock(p);
}

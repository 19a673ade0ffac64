// The life of a hit: what a cell and its piece make of it, the change of the cell when its time has come, the eat of
// the piece, and the landing of what falls into the gap.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// A hit that comes so shortly after the start of a piece's eat changes nothing on the piece.
constexpr float SameTime = 0.05f;

}  // namespace

// --- One hit -------------------------------------------------------------------------------------------------------

void GameArea::EatBlock(Position position, std::string_view eatEffectName, std::string_view audioName,
                        std::string_view animName, float delay, bool onlyChangeGridOnce, bool eatSpecial) {
    if (!CheckPosAvailable(position)) return;
    if (onlyChangeGridOnce) {
        if (Grid(position).hasChangedByEat) return;
        Grid(position).hasChangedByEat = true;
    }
    const auto queue = [&](LogicBlock* withBlock) { AddDelayProceedGrid(position.x, position.y, delay, withBlock); };

    LogicBlock* block = GetBlock(position);
    if (block == nullptr) {
        if (!IsBehindClosedDoor(position)) queue(nullptr);
        return;
    }
    if (IsShielded(position) || PlayingStageData->CheckFlag(position.x, position.y, GridFlag::CollectBox)) {
        queue(nullptr);
        return;
    }
    if (PlayingStageData->CheckFlag(position.x, position.y, GridFlag::TreasureBox) || IsBehindClosedDoor(position))
        return;
    if (block->special == TSpecialBlock::Flame) return queue(block);
    if (block->special == TSpecialBlock::Nut) return queue(nullptr);

    const double latest = CurTime + delay + SameTime;
    if (SepcialDropConfig::Of(block->special).changeSkin && block->specialHitCount == 0) {
        if (block->m_eatStartTime > latest) {
            block->Eat(delay);
            ProcessSpecialWhenHit(position);
        }
        ++block->hittingCount;
        return;
    }
    const bool eatenBefore = block->IsEating() && block->m_eatStartTime <= latest;
    if (block->m_curState == BlockState::Moving || eatenBefore) return queue(nullptr);

    if (!HitToEatBlock(*block)) {
        block->SetEatEffect(eatEffectName, audioName, animName);
        if (block->special == TSpecialBlock::SuperVirus) HitSuperVirus(position, delay);
        if (block->special == TSpecialBlock::Syrup) HitSyrup(position, delay);
        return;
    }

    const bool firstEat = !block->IsEating();
    if (firstEat) block->SetEatEffect(eatEffectName, audioName, animName);
    block->Eat(delay);
    ProcessSpecialWhenHit(position);
    if (eatSpecial) Detonate(*block, position, delay, onlyChangeGridOnce, firstEat);
    queue(block);
}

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

// --- The change of a cell ------------------------------------------------------------------------------------------

void GameArea::AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block) {
    const DelayProceedGrid change{x, y, CurTime + delay, block};
    if (delay == 0) return ProcessEatChanges(change);

    int place = m_freeChange;
    if (place >= 0) {
        m_freeChange = m_changes[place].next;
    } else {
        place = static_cast<int>(m_changes.size());
        m_changes.emplace_back();
    }
    m_changes[place] = {change, m_delayProcessGridSet[x][y]};
    m_delayProcessGridSet[x][y] = place;
    ++m_waitingChanges;
}

// At most one change a cell and frame; one that waits below a later one waits for that too.
void GameArea::ProcessDelayProcessGrid() {
    if (m_waitingChanges == 0) return;
    for (const Position cell : UsedCells()) {
        const int place = m_delayProcessGridSet[cell.x][cell.y];
        if (place < 0 || CurTime <= m_changes[place].change.startTime) continue;
        // Off the stack first: the change may put new ones on it.
        const DelayProceedGrid change = m_changes[place].change;
        m_delayProcessGridSet[cell.x][cell.y] = m_changes[place].next;
        m_changes[place].next = m_freeChange;
        m_freeChange = place;
        --m_waitingChanges;
        ProcessEatChanges(change);
    }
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
    const StageData& level = *PlayingStageData;
    const auto has = [&](GridFlag flag) { return level.CheckFlag(p.x, p.y, flag); };
    if (has(GridFlag::Cage)) {
        HitCage(p);
    } else if (has(GridFlag::Flower)) {
        HitFlower(p, TBlockColor::None);
    } else if (has(GridFlag::JetBottle)) {
        HitJetBottle(p.x, p.y);
    } else if (has(GridFlag::Chocolate)) {
        if (IsGameType()) ++m_host.m_eatCreameCount;
        HitChocolate(p);
    } else if (has(AnyStone)) {
        HitStone(p);
    } else if (has(GridFlag::CollectBox)) {
        HitCollectBox(p);
    } else if (has(GridFlag::BigBlock)) {
        HitBigGrid(p, false);
    } else {
        return false;
    }
    return true;
}

void GameArea::HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid) {
    const Position cell{processGrid.x, processGrid.y};
    const bool isObstacle = block.special != TSpecialBlock::Rainbow && !SepcialDropConfig::Of(block.special).hasColor;
    block.IsRealEat = true;
    if (isObstacle) return HitObstaclePiece(block, cell, 0);

    if (block.special == TSpecialBlock::Key) HitTreasureBox();
    if (block.special == TSpecialBlock::RandomItemBox) HitRandomItemBox(cell);
    HitJelly(cell);
    if (IsGameType()) static_cast<GameBlock&>(block).m_dropDownStartTime = 0;
    EatAround(cell.x, cell.y, processGrid);
}

void GameArea::HitObstaclePiece(const LogicBlock& block, Position p, float delay) {
    switch (block.special) {
        case TSpecialBlock::WenXiang:
            return HitWenXiang(p);
        case TSpecialBlock::Bee:
            return HitBee(p.x, p.y);
        case TSpecialBlock::SuperVirus:
            return HitSuperVirus(p, delay);
        case TSpecialBlock::Syrup:
            return HitSyrup(p, delay);
        case TSpecialBlock::Flame:
            return HitFlame(p);
        default:
            return;
    }
}

// --- The splash onto the neighbours --------------------------------------------------------------------------------

namespace {

bool IsHitByBlast(const LogicBlock& block) {
    return block.hitBy == HitType::LineBomb || block.hitBy == HitType::Bomb || block.hitBy == HitType::FlyBomb;
}

}  // namespace

void GameArea::EatAround(int x, int y, const DelayProceedGrid& grid) {
    if (!PlayingStageData->CheckDropAble(x, y) || m_gridDatas[x][y].hasProcessThingsAround) return;
    const LogicBlock* eaten = m_blocks[x][y];
    if (eaten != nullptr && (IsHitByBlast(*eaten) || eaten->IndirectionEat)) return;
    const TBlockColor color = eaten == nullptr ? TBlockColor::None : eaten->m_color;

    for (const TDirection dir : StraightDirections) {
        const Position neighbour = GoTo({x, y}, dir);
        if (!CheckPosAvailable(neighbour) || Grid(neighbour).hasProcessThingsAround) continue;
        if (SplashObstacle(neighbour, color, grid.block) == Splash::Passed) SplashPiece(neighbour);
    }
}

GameArea::Splash GameArea::SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten) {
    SpecialBlockData* specialBlocks = SpecialBlocks();
    if (specialBlocks != nullptr && specialBlocks->HitPosition(p, color)) return Splash::Taken;
    if (!IsIndirectionEatGrid(p.x, p.y)) return Splash::Passed;

    const StageData& level = *PlayingStageData;
    const auto has = [&](GridFlag flag) { return level.CheckFlag(p.x, p.y, flag); };
    if (has(GridFlag::Cage | GridFlag::TreasureBox | GridFlag::ChocolateMachine) || IsBehindClosedDoor(p))
        return Splash::Taken;

    if (has(GridFlag::BigBlock))
        HitBigGrid(p, true);
    else if (has(GridFlag::Flower) && eaten != nullptr)
        HitFlower(p, eaten->m_color);
    else if (has(GridFlag::JetBottle))
        HitJetBottle(p.x, p.y);
    else if (has(GridFlag::Chocolate))
        HitChocolate(p);
    else if (has(AnyStone))
        HitStone(p);
    else if (has(GridFlag::CollectBox))
        HitCollectBox(p);
    else
        return Splash::Passed;
    RefreshGridData(p.x, p.y);
    return Splash::Taken;
}

void GameArea::SplashPiece(Position p) {
    LogicBlock* block = GetBlock(p);
    if (block == nullptr || IsCovered(p) || block->special == TSpecialBlock::Normal) return;
    const SepcialDropConfig& config = SepcialDropConfig::Of(block->special);
    if (!config.needIndirectionEat || config.onlyHitByBomb || block->IsEating() || block->IsDroping() ||
        IsHitByBlast(*block))
        return;

    if (!config.successionHit) Grid(p).hasProcessThingsAround = true;
    if (HitToEatBlock(*block)) {
        block->SetEatEffect(GameUitil::GetEatEffectStr(block->special), GameUitil::GetEatAudioStr(block->special),
                            GameUitil::GetEatAnimStr(block->special));
        block->Eat(0);
        ProcessSpecialWhenHit(p);
    }
    HitObstaclePiece(*block, p, 0);
}

// --- Eaten pieces --------------------------------------------------------------------------------------------------

void GameArea::ProcessEatUpdate() {
    if (EatingBlockCount < 1) return;
    bool anyEnded = false;
    for (const Position cell : UsedCells()) {
        LogicBlock* block = GetBlock(cell);
        if (block == nullptr || !block->IsEating()) continue;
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
        }
    }
    if (!anyEnded) return;
    if (IsGameType()) UpdateSwapLock();
    m_needProcessDropDownEnd = true;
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
    counter.AddCurrentCount(-1);
    --counter.dropDownCount;
    if (special == TSpecialBlock::FissionVirus) HitFissionVirus(p);
    if (special == TSpecialBlock::Virus) HitVirus(p);
    if (special == TSpecialBlock::RandomBox) HitRandomBox(p);

    if (m_host.IsStageFinish()) return MakeBlockFree(p);
    const LogicBlock* block = GetBlock(p);
    if (block != nullptr && block->hittingCount > 1) EatBlock(p, "", "", "", 0, false, true);
}

// --- Landing -------------------------------------------------------------------------------------------------------

bool GameArea::ProcessMoveEnd() {
    bool landed = false;
    for (int x = BlockXStart; x <= BlockXEnd; ++x) {
        for (int y = BlockYEnd; y >= BlockYStart; --y) {
            LogicBlock* block = m_blocks[x][y];
            if (block == nullptr) continue;
            if (block->m_curState == BlockState::MovingEnd) {
                if (KeepDroping(x, y) || CanSlideFurther({x, y})) continue;
                Land(*block);
                EatLine({x, y});
                landed = true;
            }
            LeaveByExit({x, y});
        }
    }
    return landed;
}

bool GameArea::CanSlideFurther(Position p) const {
    const auto canSlideTo = [&](TDirection dir, TDirection back) {
        const Position to = GoTo(p, dir);
        return CheckPosCanDropDown(to.x, to.y, false, TDirection::EDir_Up) && CheckPosCanDropIndirect(to.x, to.y) &&
               !RopeStopIndirect(p, to, back);
    };
    return canSlideTo(TDirection::EDir_LeftDown, TDirection::EDir_UpRight) ||
           canSlideTo(TDirection::EDir_DownRight, TDirection::EDir_LeftUp);
}

void GameArea::Land(LogicBlock& block) {
    block.SetCurState(BlockState::Normal);
    --m_dropingCount;
    if (!IsGameType()) return;

    if (block.m_color <= TBlockColor::Cyan) {
        block.EnableAndPlayAnim("DropDown");
        if (block.special == TSpecialBlock::Bee) block.EmitAttachedParticle();
        m_host.PlayDropSound();
    } else {
        block.EnableAndPlayAnim("NutDropDown");
        m_host.PlayNutDropSound();
    }
    static_cast<GameBlock&>(block).m_dropDownStartTime = CurTime;
}

// A nut that has reached an exit leaves the board.
void GameArea::LeaveByExit(Position p) {
    const LogicBlock* block = GetBlock(p);
    if (block != nullptr && block->special == TSpecialBlock::Nut && block->IsDropDownAble() &&
        PlayingStageData->CheckFlag(p.x, p.y, GridFlag::FruitExit))
        EatNut(p.x, p.y);
}

/*
 * A hit can work in two ways here: through the eat of the piece, which runs on a timer, and
 * through the change of its cell, which may wait in a queue. EatBlock decides what a hit reaches,
 * starts the eat and asks for the change. ProcessEatChanges then lets an obstacle take the hit, or
 * else the piece and the jelly, and a piece that goes can splash onto its neighbours.
 * ProcessEatUpdate collects eaten pieces and in the end frees or changes their cells. Marks such
 * as hasProcessThingsAround and IsRealEat keep a splash or a piece from being dealt with twice.
 */
#include "board/BoardHits.h"

#include "board/BoardBlasts.h"
#include "board/CellObstacles.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "board/PieceObstacles.h"

namespace {

// A hit that comes so shortly after the start of a piece's eat changes nothing on the piece.
constexpr float SameTime = 0.05f;

bool IsHitByBlast(const LogicBlock& block) {
    return block.hitBy == HitType::LineBomb || block.hitBy == HitType::Bomb || block.hitBy == HitType::FlyBomb;
}

}  // namespace

void BoardHits::EatBlock(Position position, const EatHit& hit) {
    if (!position.IsOnBoard()) return;
    // A blast that reaches a cell from two sides counts once there.
    if (hit.onlyChangeGridOnce && std::exchange(m_board.Grid(position).hasChangedByEat, true)) return;
    // What lies over the piece, or around it, may take the hit in its place.
    const HitTarget target = TargetOfHit(position);
    if (target == HitTarget::Nothing) return;
    // The piece handed over is the one that the change expects to find. With nullptr the change
    // reaches only what lies in the cell, such as an obstacle or jelly.
    const auto changeCell = [&](LogicBlock* with) { AddDelayProceedGrid(position.x, position.y, hit.delay, with); };
    if (target == HitTarget::Cell) return changeCell(nullptr);

    LogicBlock& block = *m_board.GetBlock(position);
    if (block.special == TSpecialBlock::Flame) return changeCell(&block);

    // With an eat due at 10.5 and the clock at 10.0, a hit delayed by 0.2 gives 10.25 and is still
    // in time; one delayed by 0.5 gives 10.55 and is too late.
    const bool comesTooLate = block.m_eatStartTime <= m_board.CurTime + hit.delay + SameTime;
    if (SepcialDropConfig::Of(block.special).changeSkin && block.specialHitCount == 0) {
        // The piece is about to change. What it changes into takes the further hits.
        if (!comesTooLate) {
            block.Eat(hit.delay);
            m_board.ProcessSpecialWhenHit(position);
        }
        // Late hits count as well: ChangeEatenPiece looks at this number to decide whether the
        // cell is to be hit again.
        ++block.hittingCount;
        return;
    }
    // A piece that moves, or is gone by then, leaves the hit to its cell.
    const bool firstEat = !block.IsEating();
    // Without the piece, the change can still take jelly off the cell, but starts no splash. A hit
    // that comes before a planned eat goes on below.
    if (block.CurState() == BlockState::Moving || (!firstEat && comesTooLate)) return changeCell(nullptr);

    // A piece that takes several hits only shows this one.
    if (!HitToEatBlock(block)) {
        // This path asks for no change of the cell, so the hit does not get through to the jelly
        // or the neighbours from here.
        block.SetEatEffect(hit.effect, hit.audio, hit.anim);
        if (block.special == TSpecialBlock::SuperVirus) m_board.ObstaclePieces->HitSuperVirus(position);
        if (block.special == TSpecialBlock::Syrup) m_board.ObstaclePieces->HitSyrup(position, hit.delay);
        return;
    }
    // The piece goes: it counts for the level, a special one goes off, and the layers of its cell are hit too.
    if (firstEat) block.SetEatEffect(hit.effect, hit.audio, hit.anim);
    block.Eat(hit.delay);
    m_board.ProcessSpecialWhenHit(position);
    if (hit.eatSpecial) m_board.Blasts->Detonate(block, position, hit.delay, hit.onlyChangeGridOnce, firstEat);
    changeCell(&block);
}

// Splashes the hit onto the four cells beside this one. Pieces taken by a line bomb, bomb or
// flying bomb spread nothing, and neither does a cell already marked with hasProcessThingsAround.
void BoardHits::EatAround(int x, int y, const DelayProceedGrid& grid) {
    if (!m_level.CheckDropAble(x, y) || m_board.m_gridDatas[x][y].hasProcessThingsAround) return;
    const LogicBlock* eaten = m_board.m_blocks[x][y];
    if (eaten != nullptr && (IsHitByBlast(*eaten) || eaten->IndirectionEat)) return;
    const TBlockColor color = eaten == nullptr ? TBlockColor::None : eaten->m_color;

    for (const TDirection dir : StraightDirections) {
        const Position neighbour = GoTo({x, y}, dir);
        if (!neighbour.IsOnBoard() || m_board.Grid(neighbour).hasProcessThingsAround) continue;
        if (SplashObstacle(neighbour, color, grid.block) == Splash::Passed) SplashPiece(neighbour);
    }
}

void BoardHits::EatNut(int x, int y) {
    if (m_board.IsGameType()) {
        m_view.AddGridParticleEffect("EatNutEffect", "GetDiamond", {x, y});
        ++m_host.m_eatBootleCount;
    }
    // EatBlock would not do: TargetOfHit turns a hit on a nut into one on its cell, so the eat is
    // started directly. A piece must stand here.
    m_board.m_blocks[x][y]->Eat(0);
    m_board.ProcessSpecialWhenHit({x, y});
}

void BoardHits::ProcessDelayProcessGrid() {
    m_board.m_delayProcessGridSet.MakeDue(m_board.CurTime,
                                          [this](const DelayProceedGrid& change) { ProcessEatChanges(change); });
}

void BoardHits::ProcessEatUpdate() {
    if (m_board.EatingBlockCount < 1 || m_board.CurTime < m_board.m_nextEatTime) return;
    m_board.m_nextEatTime = Never;
    bool anyEnded = false;
    for (const Position cell : m_board.Eaten()) {
        LogicBlock* block = m_board.GetBlock(cell);
        const double passed = m_board.CurTime - block->m_eatStartTime;
        if (passed > 0) {
            if (m_level.CheckFlag(cell.x, cell.y, GridFlag::Cage)) {
                m_board.Obstacles->HitCage(cell);
                continue;
            }
            // Later passes meet the piece again until its time is up, so the mark keeps it from
            // being collected twice.
            if (!block->HasBeenCollected) {
                block->HasBeenCollected = true;
                if (m_board.IsGameType())
                    m_host.PlayEatEffect(static_cast<GameBlock&>(*block), cell.x, cell.y);
                else
                    m_host.AddCollect(cell, block->CollectIndex, "");
            }
        }
        if (passed > block->EatDuration) {
            --m_board.EatingBlockCount;
            if (m_board.IsGameType()) m_host.OnBlockEated(static_cast<GameBlock&>(*block), cell.x, cell.y);
            FinishEat(*block, cell);
            anyEnded = true;
        } else {
            // An eat from 10.0 that lasts 0.3 is looked at once it starts, and then from 10.3 less
            // ForecastMargin on. Coming too early does no harm: the time is worked out anew.
            const double next = block->m_eatStartTime + (passed > 0 ? block->EatDuration - ForecastMargin : 0);
            m_board.m_nextEatTime = std::min(m_board.m_nextEatTime, next);
        }
    }
    if (anyEnded) m_board.Wake();
}

BoardHits::HitTarget BoardHits::TargetOfHit(Position p) const {
    const LogicBlock* block = m_board.GetBlock(p);
    if (block == nullptr) return m_board.IsBehindClosedDoor(p) ? HitTarget::Nothing : HitTarget::Cell;
    // A shield and a collect box take the hit themselves; a treasure box opens to keys alone.
    if (m_board.IsShielded(p) || m_level.CheckFlag(p.x, p.y, GridFlag::CollectBox)) return HitTarget::Cell;
    // This comes after the shield, so a shielded piece behind a closed door still passes the hit
    // to its cell.
    if (m_board.IsHeldInBox(p) || m_board.IsBehindClosedDoor(p)) return HitTarget::Nothing;
    return block->special == TSpecialBlock::Nut ? HitTarget::Cell : HitTarget::Piece;
}

// True when the piece is to be eaten now.
bool BoardHits::HitToEatBlock(LogicBlock& block) {
    ++block.hittingCount;
    if (block.special == TSpecialBlock::Normal) return true;

    const SepcialDropConfig& config = SepcialDropConfig::Of(block.special);
    // Without successionHit, HasBeenHit lets one hit through until the mark is cleared: two hits
    // bring a count of 3 to 2, with successionHit to 1.
    if (config.successionHit || !block.HasBeenHit) {
        // hitBy must be set on the piece before the hit arrives. The rainbow counts as a bomb
        // here, but not in IsHitByBlast, so what it takes can still splash.
        const bool byBomb = block.hitBy == HitType::LineBomb || block.hitBy == HitType::Bomb ||
                            block.hitBy == HitType::Rainbow || block.hitBy == HitType::FlyBomb;
        if ((byBomb || !config.onlyHitByBomb) && block.specialHitCount > 0) {
            --block.specialHitCount;
            block.HasBeenHit = true;
        }
    }
    return block.specialHitCount == 0;
}

void BoardHits::AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block) {
    const DelayProceedGrid change{x, y, m_board.CurTime + delay, block};
    if (delay == 0)
        ProcessEatChanges(change);
    else if (m_level.GridData[x][y] != 0)
        m_board.m_delayProcessGridSet.Push(change);
}

void BoardHits::ProcessEatChanges(const DelayProceedGrid& processGrid) {
    const Position cell{processGrid.x, processGrid.y};
    if (m_level.GridData[cell.x][cell.y] == 0) return;

    SpecialBlockData* specialBlocks = m_board.SpecialBlocks();
    const bool absorbed = specialBlocks != nullptr && specialBlocks->HitPosition(cell, TBlockColor::None);
    if (!absorbed && !HitCellObstacle(cell)) {
        // A change that had to wait may find its piece gone, and perhaps at work elsewhere on the board.
        LogicBlock* block = m_board.GetBlock(cell) == processGrid.block ? processGrid.block : nullptr;
        // IsRealEat marks a piece that HitPiece has already dealt with; a further change takes
        // only jelly, and the neighbours are spared a second splash.
        if (block == nullptr || block->IsRealEat)
            m_board.Obstacles->HitJelly(cell);
        else
            HitPiece(*block, processGrid);
    }
    m_board.Grid(cell).noActionStep = 0;
    m_board.RefreshGridData(cell.x, cell.y);
}

// Hits the obstacle on top of the cell; false when there is none, and the hit goes on to the piece and the jelly.
bool BoardHits::HitCellObstacle(Position p) {
    if (m_level.CheckFlag(p.x, p.y, GridFlag::Cage)) return m_board.Obstacles->HitCage(p), true;
    return m_board.Obstacles->HitObstacle(p, TBlockColor::None, false).has_value();
}

void BoardHits::HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid) {
    const Position cell{processGrid.x, processGrid.y};
    // Obstacle pieces leave the jelly and the neighbours alone here; a rainbow does not count as
    // one, whatever its hasColor says.
    const bool isObstacle = block.special != TSpecialBlock::Rainbow && !SepcialDropConfig::Of(block.special).hasColor;
    // Set before the calls below, so that a change of this cell arriving during them can't go
    // through the piece again.
    block.IsRealEat = true;
    if (isObstacle) return m_board.ObstaclePieces->HitObstaclePiece(block, cell);

    if (block.special == TSpecialBlock::Key) m_board.Obstacles->HitTreasureBox();
    if (block.special == TSpecialBlock::RandomItemBox) m_board.ObstaclePieces->HitRandomItemBox(cell);
    m_board.Obstacles->HitJelly(cell);
    EatAround(cell.x, cell.y, processGrid);
}

BoardHits::Splash BoardHits::SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten) {
    SpecialBlockData* specialBlocks = m_board.SpecialBlocks();
    if (specialBlocks != nullptr && specialBlocks->HitPosition(p, color)) return Splash::Taken;
    if (!m_board.IsIndirectionEatGrid(p.x, p.y)) return Splash::Passed;

    const auto has = [&](GridFlag flags) { return m_level.CheckFlag(p.x, p.y, flags); };
    // Taken does not mean damaged: an obstacle that can't be hit from beside, or a closed door,
    // just stops the splash before the piece.
    if (has(AnyObstacle & ~HitFromBeside) || m_board.IsBehindClosedDoor(p)) return Splash::Taken;
    if (has(GridFlag::Flower) && eaten == nullptr) return Splash::Passed;
    if (!m_board.Obstacles->HitObstacle(p, eaten != nullptr ? eaten->m_color : TBlockColor::None, true))
        return Splash::Passed;
    m_board.RefreshGridData(p.x, p.y);
    return Splash::Taken;
}

void BoardHits::SplashPiece(Position p) {
    LogicBlock* block = m_board.GetBlock(p);
    if (block == nullptr || m_board.IsCovered(p) || block->special == TSpecialBlock::Normal) return;
    const SepcialDropConfig& config = SepcialDropConfig::Of(block->special);
    if (!config.needIndirectionEat || config.onlyHitByBomb || block->IsEating() || block->IsDroping() ||
        IsHitByBlast(*block))
        return;

    // Two pieces cleared on either side of this one would otherwise hit it twice: EatAround skips
    // a neighbour with this mark.
    if (!config.successionHit) m_board.Grid(p).hasProcessThingsAround = true;
    if (HitToEatBlock(*block)) {
        block->SetEatEffect(GameUitil::GetEatEffectStr(block->special), GameUitil::GetEatAudioStr(block->special),
                            GameUitil::GetEatAnimStr(block->special));
        block->Eat(0);
        m_board.ProcessSpecialWhenHit(p);
    }
    m_board.ObstaclePieces->HitObstaclePiece(*block, p);
}

void BoardHits::FinishEat(const LogicBlock& block, Position p) {
    if (SepcialDropConfig::Of(block.special).changeSkin) return ChangeEatenPiece(block.special, p);
    if (block.special == TSpecialBlock::Normal && m_level.CheckFlag(p.x, p.y, GridFlag::FishBirth))
        return m_board.Obstacles->HitFishBirth(p);
    m_board.MakeBlockFree(p);
}

// A virus or a random box turns into what comes next, and takes the hits that came while it was being eaten.
void BoardHits::ChangeEatenPiece(TSpecialBlock special, Position p) {
    SpecialCounter& counter = m_board.GetSpecialCounter(special);
    counter.AddScheduled(-1);
    if (special == TSpecialBlock::FissionVirus) m_board.ObstaclePieces->HitFissionVirus(p);
    if (special == TSpecialBlock::Virus) m_board.ObstaclePieces->HitVirus(p);
    if (special == TSpecialBlock::RandomBox) m_board.ObstaclePieces->HitRandomBox(p);

    if (m_host.IsStageFinish()) return m_board.MakeBlockFree(p);
    const LogicBlock* block = m_board.GetBlock(p);
    // The piece is looked up anew, as the calls above may have changed it. However many hits came,
    // one is passed on: counts of 2 and of 4 both give a single EatBlock.
    if (block != nullptr && block->hittingCount > 1) EatBlock(p, {});
}

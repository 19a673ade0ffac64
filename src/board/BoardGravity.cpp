/*
 * Makes pieces fall, slide and pass portals, refills columns from birth cells and lands what has
 * arrived. RunGravity repeats straight falls until none is left, then makes one sideways move and
 * starts over. A move puts the piece on its target cell at once, in state Moving. ProcessMoveEnd
 * takes the pieces marked as arrived and either sends them on or lands them. Both work on columns
 * as bit masks, built from the board's cell sets and from a survey that is renewed when the level
 * version changes, and both respect the slope locks that limit where slides may enter.
 */
#include "board/BoardGravity.h"

#include "board/FallMotion.h"
#include "board/GameArea.h"
#include "core/GlobalVars.h"
#include "engine/base/Log.h"

namespace {

constexpr int OutOfSight = -1000;  // where a new piece waits for its start

}  // namespace

bool BoardGravity::RunGravity() {
    // Comes before the early returns, because ProcessMoveEnd reads the exits from this survey even
    // while gravity is stopped.
    SurveyGround();
    if (m_host.m_gameFlow == TGameFlow::EGameState_End || m_board.StopDropping || m_host.EditStopDroping) return false;
    if (m_board.IsGameType() && m_host.m_gameFlow == TGameFlow::EGameState_EffectTime) return false;

    bool moved = false;
    for (bool slid = true; slid;) {
        UpdateSlopeLock();
        // Straight falls run out before each single transfer or slide.
        bool fell = false;
        while (SweepStraight()) fell = true;
        slid = MoveOneSideways();
        moved |= fell || slid;
        // After a slide the next round renews the locks at its top; a last round that only fell
        // has to renew them here.
        if (fell && !slid) UpdateSlopeLock();
    }
    if (!moved) return false;
    // Flipped once per run, so all slides of one run prefer the same side and the next run prefers
    // the other.
    m_board.m_bDropFromLeft = !m_board.m_bDropFromLeft;
    if (m_board.IsGameType()) m_host.m_lastFlashBlockTime = m_board.CurTime;
    return true;
}

void BoardGravity::ProcessMoveEnd() {
    for (int x = BlockXStart; x <= BlockXEnd; ++x) {
        // Nothing happens to a piece that stands still, except to a nut at its exit. What lands may set others going.
        const auto mayMove = [&](int above) {
            return (m_board.Arrived().In(x) | (m_board.Pieces().In(x) & m_ground.exits.In(x))) & CellSet::Above(above);
        };
        for (Rows rows = mayMove(BoardRows); rows != 0; rows = mayMove(CellSet::Bottom(rows))) {
            const int y = CellSet::Bottom(rows);
            LogicBlock* block = m_board.m_blocks[x][y];
            if (block->CurState() == BlockState::MovingEnd) {
                // A piece that can still slide stays in MovingEnd, without landing or matching, so
                // that RunGravity can pick it up as a standing piece.
                if (KeepDroping(x, y) || CanSlideFurther({x, y})) continue;
                Land(*block);
                m_board.EatLine({x, y});
            }
            // The cell is passed, not `block`: LeaveByExit looks up what stands there after
            // EatLine and copes with an empty cell.
            if (m_ground.exits.Has({x, y})) LeaveByExit({x, y});
        }
    }
}

void BoardGravity::LeaveByExit(Position p) {
    const LogicBlock* block = m_board.GetBlock(p);
    if (block != nullptr && block->special == TSpecialBlock::Nut && block->IsDropDownAble() &&
        m_level.CheckFlag(p.x, p.y, GridFlag::FruitExit))
        m_board.EatNut(p.x, p.y);
}

bool BoardGravity::UpdateSlopeLock() {
    // While no piece has changed its state the last survey holds, and a new one would move no
    // lock. Only an active last row still counts as a change.
    const bool isKnown = m_slopes.isKnown && m_slopes.stateChanges == m_board.StateChanges();
    const bool changed = isKnown ? m_slopes.isLastRowActive : SurveySlopes();
    if (changed) m_board.Wake();
    return changed;
}

void BoardGravity::UpdateSwapLock() {
    const Rows usedRows = UsedRows();
    // A column without a busy piece keeps -1; the others get their lowest busy row, for example 6
    // when rows 2 and 6 are busy.
    m_host.m_swapLock.fill(-1);
    CellSet::Columns busy =
        m_board.Falling().FilledColumns() | m_board.Arrived().FilledColumns() | m_board.Eaten().FilledColumns();
    for (; busy != 0; busy &= busy - 1) {
        const int x = std::countr_zero(busy);
        m_host.m_swapLock[x] = CellSet::Bottom(BusyIn(x) & usedRows);
    }
}

// Bit y stands for row y, so the top row is the lowest set bit. With BlockYStart 1 and BlockYEnd 3
// the masks leave bits 1, 2 and 3.
BoardGravity::Rows BoardGravity::UsedRows() {
    return CellSet::AllRows & (~0u << BlockYStart) & ~(~1u << BlockYEnd);
}

void BoardGravity::SurveyGround() {
    if (m_ground.levelVersion == m_board.LevelVersion()) return;
    m_ground.levelVersion = m_board.LevelVersion();
    // SurveySlopes builds on the birth cells, so its last result is void as well.
    m_slopes.isKnown = false;
    for (const Position cell : AllCells()) {
        // A birth cell counts even where GridData is 0, or RefillColumn would see no gap there.
        // Pieces still cannot fall into it, since CheckPosCanDropDown asks GridData again.
        m_ground.cells.Put(cell, m_level.GridData[cell.x][cell.y] != 0 || m_level.HasBirth(cell.x, cell.y));
        m_ground.births.Put(cell, m_level.HasBirth(cell.x, cell.y));
        m_ground.plainBirths.Put(cell, m_level.CheckBirth(cell.x, cell.y, TSpecialBlock::Normal));
        m_ground.portalEnds.Put(cell, m_level.CheckFlag(cell.x, cell.y, GridFlag::PortalEnd));
        m_ground.exits.Put(cell, m_level.CheckFlag(cell.x, cell.y, GridFlag::FruitExit));
    }
}

bool BoardGravity::SurveySlopes() {
    const Rows usedRows = UsedRows();
    const int last = BlockYEnd;
    const bool isOneRow = BlockYStart == last;
    bool changed = false, isLastRowActive = false, isRefillMissing = false;
    Rows locked = 0;
    for (int x = BlockXStart, end = BlockXEnd; x <= end; ++x) {
        // The highest row in which a piece moves, or is missing where plain ones are born.
        Rows rows = BusyIn(x) & usedRows;
        Rows births = m_ground.plainBirths.In(x) & ~m_board.Pieces().In(x) & usedRows;
        if ((rows | births) == 0 && m_board.m_slopeDropLock[x] == GameArea::FreeSlope) continue;
        isRefillMissing |= births != 0;
        for (; births != 0; births &= births - 1)
            if (IsOpenForRefill(x, CellSet::Top(births))) rows |= 1u << CellSet::Top(births);
        locked |= rows;
        // On a board of one row an idle column keeps the lock it had.
        if (isOneRow && rows == 0) continue;
        // The FreeSlope bit is a sentinel that keeps the mask from being empty, so an idle column
        // yields FreeSlope. Active rows 4 and 6 yield 4, which leaves rows 0 to 3 open to slides.
        const int active = CellSet::Top(rows | 1u << GameArea::FreeSlope);
        changed |= std::exchange(m_board.m_slopeDropLock[x], active) != active;
        isLastRowActive |= active == last;
    }
    m_board.m_bSlopeLocked = locked != 0;
    // The level opens and closes cells for refills, so those must be looked at each time.
    m_slopes = {.isKnown = !isRefillMissing,
                .stateChanges = m_board.StateChanges(),
                .isLastRowActive = isLastRowActive && !isOneRow};
    // Stays true while some column's highest active row is the last one, even if no lock has
    // moved, so that UpdateSlopeLock wakes the board again.
    return changed || m_slopes.isLastRowActive;
}

BoardGravity::Rows BoardGravity::BusyIn(int x) const {
    return m_board.Falling().In(x) | m_board.Arrived().In(x) | m_board.Eaten().In(x);
}

// A piece that has arrived but not landed counts as standing, so gravity can send it on before
// Land settles it.
BoardGravity::Rows BoardGravity::StandingIn(int x) const {
    return m_board.Pieces().In(x) & ~m_board.Falling().In(x) & ~m_board.Eaten().In(x);
}

BoardGravity::Rows BoardGravity::GapsIn(int x) const {
    return m_ground.cells.In(x) & ~m_board.Pieces().In(x);
}

BoardGravity::Rows BoardGravity::OpenGapsIn(int x) const {
    return GapsIn(x) & CellSet::Above(m_board.m_slopeDropLock[x]);
}

bool BoardGravity::CheckPosCanDropDown(int x, int y, bool checkRopes, TDirection dir) const {
    // The bounds test comes first because callers ask about cells one step beyond the edge.
    if (!Position{x, y}.IsOnBoard() || m_board.m_blocks[x][y] != nullptr || m_level.GridData[x][y] == 0) return false;
    if (checkRopes && m_board.HasRopes(x, y, dir)) return false;
    return m_level.CheckDropAble(x, y);
}

// The locked row and all below it are shut to slides, as the pieces active there may still fall
// straight into the gaps.
bool BoardGravity::CheckPosCanDropIndirect(int x, int y) const {
    return y < m_board.m_slopeDropLock[x];
}

// A slide passes the corner where four cell sides meet. It is stopped when two of them that close the corner carry
// ropes.
bool BoardGravity::RopeStopIndirect(Position fromPos, Position pos, TDirection fromDir) const {
    using enum TDirection;
    if (m_level.Ropes.Empty() || (fromDir != EDir_UpRight && fromDir != EDir_LeftUp)) return false;
    const TDirection outward = fromDir == EDir_UpRight ? EDir_Right : EDir_Left;  // from `pos` towards `fromPos`
    const bool below = m_board.HasRopes(fromPos.x, fromPos.y, EDir_Down);
    const bool inner = m_board.HasRopes(fromPos.x, fromPos.y, GetOtherDirection(outward));
    const bool above = m_board.HasRopes(pos.x, pos.y, EDir_Up);
    const bool outer = m_board.HasRopes(pos.x, pos.y, outward);
    // These pairs seal off the source, seal off the target, or form a straight line through the
    // corner, level or upright. `inner` with `above`, or `below` with `outer`, does not stop the
    // slide: both lie on the way around one side of the corner, and the other side stays free.
    return (below && inner) || (above && outer) || (below && above) || (inner && outer);
}

bool BoardGravity::IsOpenForRefill(int x, int y) const {
    return m_level.CheckFlag(x, y, GridFlag::GenerateCap) && m_level.CheckDropAble(x, y);
}

// The lowest row that a piece falling from the cell reaches; the cell's own row when there is no way down.
int BoardGravity::LowestFreeRow(int x, int y) const {
    while (CheckPosCanDropDown(x, y + 1, true, TDirection::EDir_Up)) ++y;
    return y;
}

bool BoardGravity::SweepStraight() {
    bool moved = false;
    // Only where a gap lies under a standing piece, or where pieces are born.
    for (int x = BlockXStart; x <= BlockXEnd; ++x)
        if ((GapsIn(x) & (StandingIn(x) << 1 | m_ground.births.In(x))) != 0) moved |= DropDownStraight(x);
    return moved;
}

bool BoardGravity::DropDownStraight(int x) {
    bool moved = false;
    // A piece that falls leaves a gap under the next one.
    const auto overGaps = [&](int above) { return StandingIn(x) & GapsIn(x) >> 1 & CellSet::Above(above); };
    // Works from the bottom up and takes the masks anew each time. With pieces in rows 1 and 2
    // over gaps in 3 and 4, the one in row 2 falls to 4, and then the one in row 1 falls to 3. The
    // bound rises even when a piece stays, so the loop ends.
    for (Rows rows = overGaps(BoardRows); rows != 0; rows = overGaps(CellSet::Bottom(rows)))
        moved |= KeepDroping(x, CellSet::Bottom(rows));
    // The refill stands first, since `||` would skip it once something had moved.
    return RefillColumn(x) || moved;
}

// Lets the piece fall as far as it can. One that falls already keeps its speed, unless it came from another column or
// passes on from a portal.
bool BoardGravity::KeepDroping(int x, int y) {
    LogicBlock* block = m_board.m_blocks[x][y];
    if (block == nullptr || !block->IsDropDownAble()) return false;
    const int row = LowestFreeRow(x, y);
    if (row == y) return false;

    if (!block->IsDroping()) {
        ++m_board.m_dropingCount;
        StartFall(*block, {x, y});
    } else if (block->droppingFrom.x != x || m_level.CheckFlag(x, row, GridFlag::PortalEnd)) {
        StartFall(*block, {x, y});
    }
    // MoveTo fills only the new cell, so the old one must be emptied or the grid would hold the
    // piece twice.
    m_board.SetBlock({x, y}, nullptr);
    MoveTo(*block, {x, row});
    return true;
}

bool BoardGravity::RefillColumn(int x) {
    bool created = false;
    Rows births = m_ground.births.In(x) & GapsIn(x);
    // The lowest birth cell goes first and fills down as far as the way is free; one higher up
    // then stops above those new pieces.
    for (; births != 0; births &= CellSet::Above(CellSet::Bottom(births))) {
        const int y = CellSet::Bottom(births);
        if (!m_level.CheckDropAble(x, y)) continue;
        const int last = LowestFreeRow(x, y);
        const float interval = FallMotion::BirthInterval();
        for (int row = y; row <= last; ++row) {
            m_board.CreateBlock(x, row, y, false);
            LogicBlock& block = *m_board.m_blocks[x][row];
            ++m_board.m_dropingCount;
            MoveTo(block, {x, row});
            block.droppingFrom = {x, y - 1};
            // The lowest piece starts first: with rows 0 to 2 to fill, the delays are 2, 1 and 0
            // intervals.
            block.DropingStartTime = m_board.CurTime + static_cast<float>(last - row) * interval;
            block.y_move = OutOfSight;
        }
        created = true;
    }
    return created;
}

// Ends after a single move, because that move may open a gap for a straight fall, which RunGravity
// lets go first. Portals are tried before slides.
bool BoardGravity::MoveOneSideways() {
    for (CellSet::Columns ends = m_ground.portalEnds.FilledColumns(); ends != 0; ends &= ends - 1)
        if (DropDownPortal(std::countr_zero(ends))) return true;
    for (int x = BlockXStart; x <= BlockXEnd; ++x)
        if (OpenGapsIn(x) != 0 && DropDownIndirect(x)) return true;
    return false;
}

bool BoardGravity::DropDownPortal(int x) {
    for (Rows ends = m_ground.portalEnds.In(x) & GapsIn(x); ends != 0; ends &= ends - 1) {
        const int y = CellSet::Top(ends);
        if (!CheckPosCanDropDown(x, y, true, TDirection::EDir_Down)) continue;
        const auto* portal = m_level.PortalToMap.TryGet(Position::ToInt(x, y));
        if (portal == nullptr) {
            engine::Log::ErrorOnce("PortalToMap Not Have The Key:" + std::to_string(Position::ToInt(x, y)) +
                                   "Stage:" + std::to_string(GlobalVars::CurStageNum) +
                                   "Position:" + std::to_string(x) + "," + std::to_string(y));
            continue;
        }
        const Position entry = (*portal)->from;
        if (!entry.IsOnBoard()) continue;
        LogicBlock* block = m_board.GetBlock(entry);
        if (block == nullptr || !block->IsDropDownAble()) continue;

        // The fall starts from the cell above the portal's end, the same origin that RefillColumn
        // gives to new pieces.
        Transfer(entry, {x, y}, {x, y - 1});
        if (GameBlock* piece = m_board.GetGameBlock({x, y})) {
            m_view.EnterPortal(*piece);
            piece->StopAnim();
        }
        return true;
    }
    return false;
}

bool BoardGravity::DropDownIndirect(int x) {
    // Shifted one row down, these are the rows that a neighbour's piece reaches by one diagonal
    // step: a piece in row 3 can fill a gap in row 4. At the board's edge the absent column counts
    // as empty.
    const Rows beside = (x > 0 ? StandingIn(x - 1) : 0) | (x + 1 < BoardColumns ? StandingIn(x + 1) : 0);
    Rows gaps = OpenGapsIn(x) & beside << 1;

    using enum TDirection;
    const TDirection first = m_board.m_bDropFromLeft ? EDir_LeftUp : EDir_UpRight;
    const TDirection second = m_board.m_bDropFromLeft ? EDir_UpRight : EDir_LeftUp;
    for (; gaps != 0; gaps &= gaps - 1) {
        const int y = CellSet::Top(gaps);
        // Ropes are left out here because RopeStopIndirect judges them for the corner as a whole.
        if (!CheckPosCanDropDown(x, y, false, EDir_Up)) continue;
        for (const TDirection dir : {first, second}) {
            const Position source = GoTo({x, y}, dir);
            if (!source.IsOnBoard()) continue;
            const LogicBlock* block = m_board.GetBlock(source);
            if (block == nullptr || !block->IsDropDownAble() || RopeStopIndirect(source, {x, y}, dir)) continue;
            Transfer(source, {x, y}, source);
            return true;
        }
    }
    return false;
}

void BoardGravity::StartFall(LogicBlock& block, Position from) {
    block.DropingStartTime = m_board.CurTime;
    block.droppingFrom = from;
}

// The state is set before SetBlock, which notes the piece as falling and resets its landing time
// according to that state. The caller must have emptied the old cell.
void BoardGravity::MoveTo(LogicBlock& block, Position to) {
    block.SetCurState(BlockState::Moving);
    m_board.SetBlock(to, &block);
}

// Moves a piece that stands elsewhere into an empty cell.
void BoardGravity::Transfer(Position source, Position to, Position drawnFrom) {
    LogicBlock& block = *m_board.GetBlock(source);
    m_board.SetBlock(source, nullptr);
    // Asked before MoveTo sets the state to Moving, or a piece that was at rest would no longer be
    // recognised and would miss the count.
    if (!block.IsDroping()) ++m_board.m_dropingCount;
    MoveTo(block, to);
    StartFall(block, drawnFrom);
}

bool BoardGravity::CanSlideFurther(Position p) const {
    const auto canSlideTo = [&](TDirection dir, TDirection back) {
        const Position to = GoTo(p, dir);
        // CheckPosCanDropDown also refuses cells off the board, so it must come before the lock of
        // that column is read.
        return CheckPosCanDropDown(to.x, to.y, false, TDirection::EDir_Up) && CheckPosCanDropIndirect(to.x, to.y) &&
               !RopeStopIndirect(p, to, back);
    };
    return canSlideTo(TDirection::EDir_LeftDown, TDirection::EDir_UpRight) ||
           canSlideTo(TDirection::EDir_DownRight, TDirection::EDir_LeftUp);
}

void BoardGravity::Land(LogicBlock& block) {
    const bool isHitFlame = block.special == TSpecialBlock::Flame && block.flameRiseCount > 0;
    block.SetCurState(isHitFlame ? BlockState::Locked : BlockState::Normal);
    // Takes back the count raised when the fall began. This holds for every type of board, so it
    // comes before the return that keeps animation and sound to the game.
    --m_board.m_dropingCount;
    if (!m_board.IsGameType()) return;

    if (block.special == TSpecialBlock::Nut) {
        block.EnableAndPlayAnim("NutDropDown");
        m_host.PlayNutDropSound();
    } else {
        block.EnableAndPlayAnim("DropDown");
        if (block.special == TSpecialBlock::Bee) block.EmitAttachedParticle();
        m_host.PlayDropSound();
    }
}

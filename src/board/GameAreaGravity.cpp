// Gravity: falls, refills, portals and slides, and the motion of falling pieces. The grid holds a piece in the cell it
// falls to from the moment the fall begins; the motion is computed from the time that has passed since.
#include "board/GameArea.h"
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"

namespace {

constexpr int OutOfSight = -1000;  // where a new piece waits for its start

// Seconds in which a piece falls so many cells.
float FallTime(float cells) {
    const float speed = CapsConfig::Instance->DropSpeed;
    const float acceleration = CapsConfig::Instance->DropAcc;
    return 2 * cells / (speed + std::sqrt(speed * speed + 4 * acceleration * cells));
}

// Between two pieces born in the same column: the first one falls far enough to make room.
float BirthInterval() {
    constexpr float Room = 0.8505f;  // cells
    return FallTime(Room);
}

// The time at which the piece arrives, or a little before. It has arrived when it is less than a board unit away.
double ForecastLanding(const LogicBlock& block) {
    constexpr float Near = 1.01f / BoardGeometry::BLOCKHEIGHT;
    const bool slides = block.droppingFrom.x != block.x;
    const float way = std::max(static_cast<float>(slides ? 1 : block.y - block.droppingFrom.y) - Near, 0.0f);
    return block.DropingStartTime + (slides ? way / CapsConfig::Instance->SlideSpeed : FallTime(way)) - ForecastMargin;
}

}  // namespace

bool GameArea::CheckPosCanDropDown(int x, int y, bool checkRopes, TDirection dir) const {
    if (!CheckPosAvailable({x, y}) || m_blocks[x][y] != nullptr || PlayingStageData->GridData[x][y] == 0) return false;
    if (checkRopes && HasRopes(x, y, dir)) return false;
    return PlayingStageData->CheckDropAble(x, y);
}

bool GameArea::DropDown() {
    const bool moved = RunGravity();
    if (IsGameType()) UpdateSwapLock();
    return moved;
}

bool GameArea::RunGravity() {
    SurveyGround();
    if (m_host.m_gameFlow == TGameFlow::EGameState_End || StopDropping || m_host.EditStopDroping) return false;
    if (IsGameType() && m_host.m_gameFlow == TGameFlow::EGameState_EffectTime) return false;

    bool moved = false;
    for (bool slid = true; slid;) {
        UpdateSlopeLock();
        // Straight falls run out before each single transfer or slide.
        bool fell = false;
        while (SweepStraight()) fell = true;
        slid = MoveOneSideways();
        moved |= fell || slid;
        if (fell && !slid) UpdateSlopeLock();
    }
    if (!moved) return false;
    m_bDropFromLeft = !m_bDropFromLeft;
    if (IsGameType()) m_host.m_lastFlashBlockTime = CurTime;
    return true;
}

CellSet::Rows GameArea::UsedRows() {
    return CellSet::AllRows & (~0u << BlockYStart) & ~(~1u << BlockYEnd);
}

void GameArea::SurveyGround() {
    if (m_ground.levelVersion == m_levelVersion) return;
    m_ground.levelVersion = m_levelVersion;
    m_slopes.isKnown = false;
    const StageData& level = *PlayingStageData;
    for (const Position cell : AllCells()) {
        m_ground.cells.Put(cell, level.GridData[cell.x][cell.y] != 0 || level.HasBirth(cell.x, cell.y));
        m_ground.births.Put(cell, level.HasBirth(cell.x, cell.y));
        m_ground.plainBirths.Put(cell, level.CheckBirth(cell.x, cell.y, TSpecialBlock::Normal));
        m_ground.portalEnds.Put(cell, level.CheckFlag(cell.x, cell.y, GridFlag::PortalEnd));
        m_ground.exits.Put(cell, level.CheckFlag(cell.x, cell.y, GridFlag::FruitExit));
    }
}

bool GameArea::SweepStraight() {
    bool moved = false;
    // Only where a gap lies under a standing piece, or where pieces are born.
    for (int x = BlockXStart; x <= BlockXEnd; ++x)
        if ((GapsIn(x) & (StandingIn(x) << 1 | m_ground.births.In(x))) != 0) moved |= DropDownStraight(x);
    return moved;
}

bool GameArea::MoveOneSideways() {
    for (Columns ends = m_ground.portalEnds.FilledColumns(); ends != 0; ends &= ends - 1)
        if (DropDownPortal(std::countr_zero(ends))) return true;
    for (int x = BlockXStart; x <= BlockXEnd; ++x)
        if (DropDownIndirect(x)) return true;
    return false;
}

// The lowest row that a piece falling from the cell reaches; the cell's own row when there is no way down.
int GameArea::LowestFreeRow(int x, int y) const {
    while (CheckPosCanDropDown(x, y + 1, true, TDirection::EDir_Up)) ++y;
    return y;
}

void GameArea::StartFall(LogicBlock& block, Position from) {
    block.DropingStartTime = CurTime;
    block.droppingFrom = from;
}

void GameArea::LandAfter(LogicBlock& block, float seconds) {
    if (!block.IsDroping()) ++m_dropingCount;
    block.SetCurState(BlockState::Moving);
    StartFall(block, block.Cell());
    block.DropingStartTime += seconds;
}

void GameArea::MoveTo(LogicBlock& block, Position to) {
    block.SetCurState(BlockState::Moving);
    SetBlock(to, &block);
}

// Lets the piece fall as far as it can. One that falls already keeps its speed, unless it came from another column or
// passes on from a portal.
bool GameArea::KeepDroping(int x, int y) {
    LogicBlock* block = m_blocks[x][y];
    if (block == nullptr || !block->IsDropDownAble()) return false;
    const int row = LowestFreeRow(x, y);
    if (row == y) return false;

    if (!block->IsDroping()) {
        ++m_dropingCount;
        StartFall(*block, {x, y});
    } else if (block->droppingFrom.x != x || PlayingStageData->CheckFlag(x, row, GridFlag::PortalEnd)) {
        StartFall(*block, {x, y});
    }
    SetBlock({x, y}, nullptr);
    MoveTo(*block, {x, row});
    return true;
}

bool GameArea::DropDownStraight(int x) {
    bool moved = false;
    // A piece that falls leaves a gap under the next one.
    const auto overGaps = [&](int above) { return StandingIn(x) & GapsIn(x) >> 1 & CellSet::Above(above); };
    for (CellSet::Rows rows = overGaps(BoardRows); rows != 0; rows = overGaps(CellSet::Bottom(rows)))
        moved |= KeepDroping(x, CellSet::Bottom(rows));
    return RefillColumn(x) || moved;
}

bool GameArea::RefillColumn(int x) {
    bool created = false;
    CellSet::Rows births = m_ground.births.In(x) & GapsIn(x);
    for (; births != 0; births &= CellSet::Above(CellSet::Bottom(births))) {
        const int y = CellSet::Bottom(births);
        if (!PlayingStageData->CheckDropAble(x, y)) continue;
        const int last = LowestFreeRow(x, y);
        const float interval = BirthInterval();
        for (int row = y; row <= last; ++row) {
            CreateBlock(x, row, y, false);
            LogicBlock& block = *m_blocks[x][row];
            ++m_dropingCount;
            MoveTo(block, {x, row});
            block.droppingFrom = {x, y - 1};
            block.DropingStartTime = CurTime + static_cast<float>(last - row) * interval;
            block.y_move = OutOfSight;
        }
        created = true;
    }
    return created;
}

// Moves a piece that stands elsewhere into an empty cell.
void GameArea::Transfer(Position source, Position to, Position drawnFrom) {
    LogicBlock& block = *GetBlock(source);
    SetBlock(source, nullptr);
    if (!block.IsDroping()) ++m_dropingCount;
    MoveTo(block, to);
    StartFall(block, drawnFrom);
}

bool GameArea::DropDownPortal(int x) {
    const StageData& level = *PlayingStageData;
    for (CellSet::Rows ends = m_ground.portalEnds.In(x) & GapsIn(x); ends != 0; ends &= ends - 1) {
        const int y = CellSet::Top(ends);
        if (!CheckPosCanDropDown(x, y, true, TDirection::EDir_Down)) continue;
        const auto* portal = level.PortalToMap.TryGet(Position::ToInt(x, y));
        if (portal == nullptr) {
            engine::Log::ErrorOnce("PortalToMap Not Have The Key:" + std::to_string(Position::ToInt(x, y)) +
                                   "Stage:" + std::to_string(GlobalVars::CurStageNum) +
                                   "Position:" + std::to_string(x) + "," + std::to_string(y));
            continue;
        }
        const Position entry = (*portal)->from;
        if (!CheckPosAvailable(entry)) continue;
        LogicBlock* block = GetBlock(entry);
        if (block == nullptr || !block->IsDropDownAble()) continue;

        Transfer(entry, {x, y}, {x, y - 1});
        if (GameBlock* piece = GetGameBlock({x, y})) {
            m_view.EnterPortal(*piece);
            piece->StopAnim();
        }
        return true;
    }
    return false;
}

bool GameArea::DropDownIndirect(int x) {
    using enum TDirection;
    const TDirection first = m_bDropFromLeft ? EDir_LeftUp : EDir_UpRight;
    const TDirection second = m_bDropFromLeft ? EDir_UpRight : EDir_LeftUp;
    const CellSet::Rows beside = (x > 0 ? StandingIn(x - 1) : 0) | (x + 1 < BoardColumns ? StandingIn(x + 1) : 0);
    CellSet::Rows gaps = GapsIn(x) & beside << 1 & CellSet::Above(m_slopeDropLock[x]);
    for (; gaps != 0; gaps &= gaps - 1) {
        const int y = CellSet::Top(gaps);
        if (!CheckPosCanDropDown(x, y, false, EDir_Up)) continue;
        for (const TDirection dir : {first, second}) {
            const Position source = GoTo({x, y}, dir);
            if (!CheckPosAvailable(source)) continue;
            const LogicBlock* block = GetBlock(source);
            if (block == nullptr || !block->IsDropDownAble() || RopeStopIndirect(source, {x, y}, dir)) continue;
            Transfer(source, {x, y}, source);
            return true;
        }
    }
    return false;
}

// A slide passes the corner where four cell sides meet. It is stopped when two of them that close the corner carry
// ropes.
bool GameArea::RopeStopIndirect(Position fromPos, Position pos, TDirection fromDir) const {
    using enum TDirection;
    if (PlayingStageData->Ropes.Empty() || (fromDir != EDir_UpRight && fromDir != EDir_LeftUp)) return false;
    const TDirection outward = fromDir == EDir_UpRight ? EDir_Right : EDir_Left;  // from `pos` towards `fromPos`
    const bool below = HasRopes(fromPos.x, fromPos.y, EDir_Down);
    const bool inner = HasRopes(fromPos.x, fromPos.y, GetOtherDirection(outward));
    const bool above = HasRopes(pos.x, pos.y, EDir_Up);
    const bool outer = HasRopes(pos.x, pos.y, outward);
    return (below && inner) || (above && outer) || (below && above) || (inner && outer);
}

bool GameArea::UpdateSlopeLock() {
    const bool changed = m_slopes.isKnown ? m_slopes.isLastRowActive : SurveySlopes();
    if (changed) m_needProcessDropDownEnd = true;
    return changed;
}

bool GameArea::SurveySlopes() {
    const CellSet::Rows usedRows = UsedRows();
    const int last = BlockYEnd;
    const bool isOneRow = BlockYStart == last;
    bool changed = false, isLastRowActive = false, isRefillMissing = false;
    CellSet::Rows locked = 0;
    for (int x = BlockXStart, end = BlockXEnd; x <= end; ++x) {
        // The highest row in which a piece moves, or is missing where plain ones are born.
        CellSet::Rows rows = BusyIn(x) & usedRows;
        CellSet::Rows births = m_ground.plainBirths.In(x) & ~m_pieces.In(x) & usedRows;
        if ((rows | births) == 0 && m_slopeDropLock[x] == FreeSlope) continue;
        isRefillMissing |= births != 0;
        for (; births != 0; births &= births - 1)
            if (IsOpenForRefill(x, CellSet::Top(births))) rows |= 1u << CellSet::Top(births);
        locked |= rows;
        if (isOneRow && rows == 0) continue;
        const int active = CellSet::Top(rows | 1u << FreeSlope);
        changed |= std::exchange(m_slopeDropLock[x], active) != active;
        isLastRowActive |= active == last;
    }
    m_bSlopeLocked = locked != 0;
    // The level opens and closes cells for refills, so those must be looked at each time.
    m_slopes = {.isKnown = !isRefillMissing, .isLastRowActive = isLastRowActive && !isOneRow};
    return changed || m_slopes.isLastRowActive;
}

bool GameArea::IsOpenForRefill(int x, int y) const {
    return PlayingStageData->CheckFlag(x, y, GridFlag::GenerateCap) && PlayingStageData->CheckDropAble(x, y);
}

void GameArea::UpdateSwapLock() {
    const CellSet::Rows usedRows = UsedRows();
    m_host.m_swapLock.fill(-1);
    for (Columns busy = BusyColumns(); busy != 0; busy &= busy - 1) {
        const int x = std::countr_zero(busy);
        m_host.m_swapLock[x] = CellSet::Bottom(BusyIn(x) & usedRows);
    }
}

void GameArea::ProcessDropDownMove() {
    if (m_dropingCount < 1 || CurTime < m_nextLandingTime) return;
    double next = Never;
    for (const Position cell : m_falling) {
        LogicBlock& block = *GetBlock(cell);
        if (block.EarliestLanding == 0) block.EarliestLanding = ForecastLanding(block);
        if (CurTime < block.EarliestLanding || !ProcessBlockOffsetMove(block, CurTime)) {
            next = std::min(next, block.EarliestLanding);
            continue;
        }
        block.SetCurState(BlockState::MovingEnd);
        m_needProcessDropDownEnd = true;
    }
    m_nextLandingTime = next;
}

void GameArea::PlaceFallingPieces(double time) {
    if (m_dropingCount < 1) return;
    for (const Position cell : m_falling) ProcessBlockOffsetMove(*GetBlock(cell), time);
}

// Draws the piece so far from its cell as it is then. True when it has arrived.
bool GameArea::ProcessBlockOffsetMove(LogicBlock& block, double now) {
    const Position from = block.droppingFrom;
    const double time = now - block.DropingStartTime;
    if (time < 0) return false;

    const CapsConfig& config = *CapsConfig::Instance;
    if (from.x != block.x) {
        const double slid = time * config.SlideSpeed;
        block.x_move = static_cast<int>((slid * BLOCKWIDTH - BLOCKWIDTH) * (block.x - from.x));
        block.y_move = static_cast<int>(slid * BLOCKHEIGHT - BLOCKHEIGHT);
    } else {
        const double fallen = time * config.DropSpeed + time * time * config.DropAcc;
        block.y_move = static_cast<int>(fallen * BLOCKHEIGHT - BLOCKHEIGHT * (block.y - from.y));
    }
    if (block.y_move < 0) return false;
    block.x_move = block.y_move = 0;
    return true;
}

void GameArea::ProcessDropDown() {
    if (!m_needProcessDropDownEnd) return;
    m_needProcessDropDownEnd = false;

    RunGravity();
    ProcessMoveEnd();
    if (m_dropingCount == 0 && EatingBlockCount == 0 && !m_idleStateCheckList.Empty() && IdleStateCheckEat() &&
        m_dropingCount == 0)
        m_needProcessDropDownEnd = true;
    if (IsGameType()) UpdateSwapLock();

    if (UpdateSlopeLock() || m_dropingCount != 0 || EatingBlockCount != 0 || m_bSlopeLocked || m_isEatingBigBlock)
        return;
    if (m_host.IsSwapMoving() || !m_delayProcessGridSet.Empty()) {
        // The drop end waits for the swap and for the hits that are under way; nothing else would ask for it again.
        m_needProcessDropDownEnd = true;
        return;
    }
    m_needProcessDropDownEnd = false;
    OnDropEnd();
}

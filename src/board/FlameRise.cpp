/*
 * Carries flames upwards through the grid, lets the pieces they pass fall behind them and burns
 * the board when one stands at a torch. ProcessFlamesRise moves the flames in the grid at once,
 * while RiseFlame notes the cells in flamesPaths and the arrivals in arriveFlames.
 * DropPassedPieces then turns the paths into times, and flameFlight keeps the longest.
 * EatAllByFlame delays its fire by that time, so it has to run after the paths are measured.
 */
#include "board/FlameRise.h"

#include "board/GameArea.h"
#include "leveldata/CapsConfig.h"

namespace {

// The pieces themselves are seen again a frame or two after the last flight.
constexpr double ChangeOver = 0.07;

}  // namespace

// Two passes are needed: DropPassedPieces must know whether any flame has arrived, so no piece
// gets a landing time before the scan is over.
bool FlameRise::ProcessFlamesRise() {
    m_board.flamesPaths.Clear();
    m_board.arriveFlames.Clear();
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_board.GetBlock(cell);
        if (block != nullptr && block->special == TSpecialBlock::Flame && block->flameRiseCount != 0 &&
            !m_board.IsCovered(cell))
            RiseFlame(*block, cell);
    }
    m_board.flameFlight = 0;
    for (const Path& path : m_board.flamesPaths) {
        m_board.flameFlight = std::max(m_board.flameFlight, DropPassedPieces(path));
        m_view.RaiseFlame({path.begin(), path.end()});
    }
    // The later of both times stays, so a short flight can't cut off a longer one.
    if (m_board.flameFlight > 0)
        m_board.flamesRiseUntil = std::max(m_board.flamesRiseUntil, m_board.CurTime + m_board.flameFlight + ChangeOver);
    if (m_board.arriveFlames.Empty()) {
        m_board.IdleStateCheckEat();
        return false;
    }
    // The first arrival is enough, since its fire marks the whole board.
    EatAllByFlame(*m_board.GetBlock(m_board.arriveFlames[0]));
    m_board.IdleStateCheckEat();
    m_board.Wake();
    return true;
}

// GetSqrtDistance gives the squared distance, hence the root: a cell 3 across and 4 down from the
// torch waits 5 times Flame_SpreadTime.
float FlameRise::FlameDelay(Position torch, Position cell) {
    return CapsConfig::Flame_SpreadTime * std::sqrt(static_cast<float>(Position::GetSqrtDistance(torch, cell)));
}

// DropPassedPieces uses these names to look up durations and compares with "FlameRiseNew", so a
// name changed here has to change there too.
std::string_view FlameRise::FlameFlightFrom(Position cell) const {
    return m_level.CheckFlag(cell.x, cell.y, GridFlag::PortalEnd) ? "FlameRisePortal" : "FlameRiseNew";
}

void FlameRise::RiseFlame(LogicBlock& flame, Position cell) {
    constexpr int MostSteps = 19;  // what a path has room for, the last cell included
    Path& path = m_board.flamesPaths.Add({});
    for (int step = 0; step < std::min(flame.flameRiseCount, MostSteps); ++step) {
        // The torch is looked for before each move, so a flame that already stands on one arrives
        // with an empty path.
        if (m_level.CheckFlag(cell.x, cell.y, GridFlag::Torch)) {
            m_board.arriveFlames.Add(cell);
            break;
        }
        const Position next = NextForFlame(cell);
        if (!next.IsAvailable()) break;
        // The path gets the cell being left; the exchange puts the passed piece into it.
        path.Add(cell);
        m_board.ExchangeBlock(cell, next);
        cell = next;
    }
    if (!path.Empty()) path.Add(cell);
    // Zero keeps the scan in ProcessFlamesRise from raising the same flame again when it meets it
    // in its new cell.
    flame.flameRiseCount = 0;
}

// The cell above, or a portal's entrance; unavailable where the flame can't go on.
Position FlameRise::NextForFlame(Position cell) const {
    Position next = GoTo(cell, TDirection::EDir_Up);
    if (m_level.CheckFlag(cell.x, cell.y, GridFlag::PortalEnd)) {
        const auto* portal = m_level.PortalToMap.TryGet(cell.ToInt());
        if (portal == nullptr) return Position::UnAvailablePos;
        next = (*portal)->from;
    }
    // IsOnBoard comes first because GridData is indexed with the cell.
    if (!next.IsOnBoard() || m_level.GridData[next.x][next.y] == 0 || !m_level.CheckDropAble(next.x, next.y) ||
        m_board.IsBehindClosedDoor(next))
        return Position::UnAvailablePos;
    const LogicBlock* block = m_board.GetBlock(next);
    return block != nullptr && block->IsVirus() ? Position::UnAvailablePos : next;
}

// What the flame has passed falls into its old cells, one piece after the other, unless all is to burn. Answers how
// long the flame rises.
float FlameRise::DropPassedPieces(const Path& path) {
    float seconds = 0;
    for (int step = 0; step + 1 < path.Count(); ++step) {
        const std::string_view flight = FlameFlightFrom(path[step]);
        const float fall = m_view.GetDuration(flight == "FlameRiseNew" ? "FlameDrop" : flight);
        LogicBlock* passed = m_board.GetBlock(path[step]);
        // If a rise takes 0.3 seconds and a drop 0.2, the first piece lands at 0.2 and the second
        // at 0.5.
        if (m_board.arriveFlames.Empty() && passed != nullptr && passed->CurState() == BlockState::Normal)
            m_board.LandAfter(*passed, seconds + fall);
        seconds += m_view.GetDuration(flight);
    }
    return seconds;
}

// Once it has arrived, it sends a flame to every cell, to the near ones first.
void FlameRise::EatAllByFlame(LogicBlock& block) {
    const Position from = block.Cell();
    for (const Position cell : UsedCells()) {
        m_board.Grid(cell).hasProcessThingsAround = true;
        if (m_level.GridData[cell.x][cell.y] != 0)
            m_view.AddFlyParticleEffect("FlameFlyEffect", from, cell, m_board.flameFlight + FlameDelay(from, cell));
        m_board.MarkHit(cell, HitType::Rainbow);
    }
    if (m_board.IsGameType()) {
        m_host.SetSpecialEffectState(TSpecialEffect::EEatAllByFlame,
                                     2 * CapsConfig::Flame_EffectFlyDuration + CapsConfig::Flame_Eat_Duration);
        m_host.SetSpecialEffectColorAndPos(TBlockColor::None, from);
    }
    if (block.CurState() == BlockState::Locked) block.SetCurState(BlockState::Normal);
    block.Eat(m_board.flameFlight);
    m_board.ProcessSpecialWhenHit(from);
    // This runs after the call is over, so it holds a copy of the cell and the address of the
    // view, which has to live until then.
    m_host.AddDelayFunc(m_board.flameFlight, [view = &m_view, from] { view->LightTorch(from); });
}

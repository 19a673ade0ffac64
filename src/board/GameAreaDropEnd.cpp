// The end of a drop: which turn comes next, and what closes a move.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// The pieces themselves are seen again a frame or two after the last flight.
constexpr double ChangeOver = 0.07;

bool TakeFlag(bool& flag) {
    return std::exchange(flag, false);
}

}  // namespace

// Runs whenever the board has come to rest. Each turn is a board effect; when it is over the board drops and settles
// again, and the next turn follows.
void GameArea::OnDropEnd() {
    if (m_host.m_gameFlow != TGameFlow::EGameState_Playing) return;
    if (IsGenerationDue()) return StartTurn(TSpecialEffect::EGenAreaBlocks);
    if (SpecialBlockData* blocks = SpecialBlocks()) blocks->ResetSpecialHitFlag();
    if (TakeFlag(m_needAutoPortalMove)) return StartTurn(TSpecialEffect::EAutoPortalMove);

    const bool isMove = m_stepChange;
    if (isMove && IsSpreadingDue()) return StartTurn(TSpecialEffect::EInfectEffect);
    if (TakeFlag(m_needVirusFission)) return StartTurn(TSpecialEffect::EL2VirusFission);
    if (isMove && TakeFlag(m_needBubbleChangeColor)) return StartTurn(TSpecialEffect::EBubbleChangeColor);
    if (isMove && TakeFlag(m_needDoorChange)) return StartTurn(TSpecialEffect::EDoorChanging);
    if (isMove) CountMove();
    for (const Position cell : UsedCells()) OnDropEndResetLogicFlag(cell.x, cell.y);
    if (isMove && TakeFlag(m_needSuperVirusRecovery)) return StartTurn(TSpecialEffect::EL3VirusRecovery);
    if (m_needJetingBlock) return StartTurn(TSpecialEffect::EJetBloom);
    CloseMove();
}

void GameArea::StartTurn(TSpecialEffect effect) {
    if (IsGameType())
        m_host.SetSpecialEffectState(effect, 0);
    else
        Dropping = false;  // turns are not simulated: the run ends here
}

// Whether viruses or chocolate spread now. The chocolate may have to skip a turn.
bool GameArea::IsSpreadingDue() {
    if (!m_needGrowChocolate) return m_needVirusInfect;
    if (m_chocolateMachineGrownLeftStep <= 0) return true;
    --m_chocolateMachineGrownLeftStep;
    m_needGrowChocolate = false;
    return m_needVirusInfect;
}

void GameArea::CountMove() {
    for (const Position cell : UsedCells()) {
        if (!m_timeBombIsBombed) m_timeBombIsBombed = OnDropEndValidateTimeBombIsBombed(cell.x, cell.y);
        ++Grid(cell).noActionStep;
    }
}

void GameArea::CloseMove() {
    if (IsGameType()) m_host.OnGameDropFinish(m_stepChange);
    CalcPowerDownAndGridElements();
    if (ProcessFlamesRise()) return;
    Dropping = false;
    m_stepChange = false;
}

bool GameArea::OnDropEndValidateTimeBombIsBombed(int x, int y) const {
    const LogicBlock* block = m_blocks[x][y];
    return m_specialDropCounter[ToNumber(TSpecialBlock::TimeBomb)].currentCount() != 0 && block != nullptr &&
           block->special == TSpecialBlock::TimeBomb && block->TimeBombCountDown <= 0;
}

void GameArea::OnDropEndResetLogicFlag(int x, int y) {
    m_gridDatas[x][y].ForgetHits();
    if (LogicBlock* block = m_blocks[x][y]) block->ForgetHits();
}

// Lets the flames that were hit rise. True when one has reached a torch: it burns the board.
bool GameArea::ProcessFlamesRise() {
    flamesPaths.Clear();
    arriveFlames.Clear();
    for (const Position cell : UsedCells()) {
        LogicBlock* block = GetBlock(cell);
        if (block != nullptr && block->special == TSpecialBlock::Flame && block->flameRiseCount != 0 &&
            !IsCovered(cell))
            RiseFlame(*block, cell);
    }
    flameFlight = 0;
    for (const Path& path : flamesPaths) {
        flameFlight = std::max(flameFlight, DropPassedPieces(path));
        m_view.RaiseFlame({path.begin(), path.end()});
    }
    if (flameFlight > 0) flamesRiseUntil = std::max(flamesRiseUntil, CurTime + flameFlight + ChangeOver);
    if (arriveFlames.Empty()) {
        IdleStateCheckEat();
        return false;
    }
    EatAllByFlame(*GetBlock(arriveFlames[0]));
    IdleStateCheckEat();
    m_needProcessDropDownEnd = true;
    return true;
}

float GameArea::FlameDelay(Position torch, Position cell) {
    return CapsConfig::Flame_SpreadTime * std::sqrt(static_cast<float>(Position::GetSqrtDistance(torch, cell)));
}

std::string_view GameArea::FlameFlightFrom(Position cell) const {
    return PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::PortalEnd) ? "FlameRisePortal" : "FlameRiseNew";
}

// What the flame has passed falls into its old cells, one piece after the other, unless all is to burn. Answers how
// long the flame rises.
float GameArea::DropPassedPieces(const Path& path) {
    float seconds = 0;
    for (int step = 0; step + 1 < path.Count(); ++step) {
        const std::string_view flight = FlameFlightFrom(path[step]);
        const float fall = m_view.GetDuration(flight == "FlameRiseNew" ? "FlameDrop" : flight);
        LogicBlock* passed = GetBlock(path[step]);
        if (arriveFlames.Empty() && passed != nullptr && passed->CurState() == BlockState::Normal)
            LandAfter(*passed, seconds + fall);
        seconds += m_view.GetDuration(flight);
    }
    return seconds;
}

void GameArea::RiseFlame(LogicBlock& flame, Position cell) {
    constexpr int MostSteps = 19;  // what a path has room for, the last cell included
    Path& path = flamesPaths.Add({});
    for (int step = 0; step < std::min(flame.flameRiseCount, MostSteps); ++step) {
        if (PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Torch)) {
            arriveFlames.Add(cell);
            break;
        }
        const Position next = NextForFlame(cell);
        if (!next.IsAvailable()) break;
        path.Add(cell);
        ExchangeBlock(cell, next);
        cell = next;
    }
    if (!path.Empty()) path.Add(cell);
    flame.flameRiseCount = 0;
}

// The cell above, or a portal's entrance; unavailable where the flame can't go on.
Position GameArea::NextForFlame(Position cell) const {
    Position next = GoTo(cell, TDirection::EDir_Up);
    if (PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::PortalEnd)) {
        const auto* portal = PlayingStageData->PortalToMap.TryGet(cell.ToInt());
        if (portal == nullptr) return Position::UnAvailablePos;
        next = (*portal)->from;
    }
    if (!CheckPosAvailable(next) || PlayingStageData->GridData[next.x][next.y] == 0 ||
        !PlayingStageData->CheckDropAble(next.x, next.y) || IsBehindClosedDoor(next))
        return Position::UnAvailablePos;
    const LogicBlock* block = GetBlock(next);
    return block != nullptr && block->IsVirus() ? Position::UnAvailablePos : next;
}

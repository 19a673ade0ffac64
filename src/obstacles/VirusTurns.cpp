/*
 * Moves, splits, heals and winks the viruses on the board. The turn methods change most pieces at
 * once, start the matching animation, leave timers to refresh the pictures, and return a playing
 * time, 0 when nothing played. VirusInfect and its helpers share a Spreading object with the
 * pieces still free and the cells already infected, and each move has to update both. VirusPiece
 * keeps a covered piece inside the virus, and MoveVirus brings it back when the virus moves on.
 */
#include "obstacles/VirusTurns.h"

#include "core/GameEnviroment.h"
#include "engine/base/Random.h"
#include "obstacles/VirusPiece.h"
#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float InfectionTime = 1.9f;
constexpr float SplitDelay = 0.2f;

struct WinkTimes {
    float shortest;
    float longest;
};
WinkTimes WinksOf(TSpecialBlock virus) {
    if (virus == TSpecialBlock::FissionVirus) return {3, 8};
    if (virus == TSpecialBlock::SuperVirus) return {4, 12};
    return {2, 5};
}

float NextWink(TSpecialBlock virus) {
    const auto [shortest, longest] = WinksOf(virus);
    return engine::Random::Range(shortest, longest);
}

int FullHits() {
    return SepcialDropConfig::Of(TSpecialBlock::SuperVirus).hitCount;
}

}  // namespace

float VirusTurns::VirusInfect(Spreading& turn) {
    m_blockArea.m_needVirusInfect = false;
    turn.FindNormalCanUsePosAndBombCanUsePosThenToList();
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        // A cell infected earlier in this scan is passed over; otherwise a virus that moved to a
        // cell further on would move again in the same turn.
        if (block == nullptr || block->IsEating() || turn.m_virusInfects.Contains(cell) || m_blockArea.IsCovered(cell))
            continue;
        // A splitting virus with no hits left stays where it is, because VirusFission deals with
        // it.
        const bool spreads = block->special == TSpecialBlock::Virus ||
                             (block->special == TSpecialBlock::FissionVirus && block->specialHitCount != 0);
        if (spreads)
            MoveVirus(cell, turn);
        else if (block->special == TSpecialBlock::SuperVirus && block->specialHitCount > 1 &&
                 !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage))
            JumpSuperVirus(cell, turn);
    }
    return turn.m_virusInfects.Empty() ? 0 : InfectionTime;
}

void VirusTurns::MoveVirus(Position cell, Spreading& turn) {
    InlineList<Position, 4> candidates;
    for (const TDirection side : StraightDirections) {
        const Position next = GoTo(cell, side);
        // Become leaves a virus without colour, so CanSpreadTo keeps one from covering another. It
        // also turns down empty cells and those off the board, so the piece can be read after it.
        if (Spreading::CanSpreadTo(m_blockArea, next) && m_blockArea.GetBlock(next)->SelectAble() &&
            !turn.m_virusInfects.Contains(next) && !m_blockArea.HasRopes(cell.x, cell.y, side))
            candidates.Add(next);
    }
    if (candidates.Empty()) return;
    const Position target = candidates[m_blockArea.m_gameSeed.Next(0, candidates.Count())];
    turn.m_virusInfects.Add(target);
    m_blockArea.SetIdleStateEatPos(cell);
    // Super viruses later in the scan draw from these lists, so the cell just taken has to go from
    // whichever holds it.
    turn.m_normalCanUsePosList.Remove(target);
    turn.m_bombCanUsePosList.Remove(target);

    LogicBlock& left = *m_blockArea.GetBlock(cell);
    LogicBlock& taken = *m_blockArea.GetBlock(target);
    // Read before GiveBack, which puts the kind of the covered piece back in its place.
    const TSpecialBlock kind = left.special;
    VirusPiece::GiveBack(left);
    // GiveBack sets the state to Normal, so the lock that the cell's flags call for has to be set
    // again after it.
    left.InitLockState(static_cast<GridFlag>(PlayingStageData.GridData[cell.x][cell.y]));
    VirusPiece::Cover(taken, kind);
    taken.CollectIndex = m_logic.FindColorCollectIndex(TBlockColor::Virus);
    EffectVirusInfect(cell, target);
}

// The super virus destroys the piece it lands on, and leaves its own cell empty. An empty cage would stay for ever.
void VirusTurns::JumpSuperVirus(Position cell, Spreading& turn) {
    PositionList& cells = !turn.m_normalCanUsePosList.Empty() ? turn.m_normalCanUsePosList : turn.m_bombCanUsePosList;
    if (cells.Empty()) return;
    const int place = m_blockArea.m_gameSeed.Next(0, cells.Count());
    const Position target = cells[place];
    cells.RemoveAt(place);
    turn.m_virusInfects.Add(target);
    m_blockArea.MakeBlockFree(cell);

    LogicBlock& taken = *m_blockArea.GetBlock(target);
    m_blockArea.CountOff(taken);
    // Become, unlike Cover, saves nothing, so a kind saved earlier in this piece is replaced here.
    taken.saveSpecial = TSpecialBlock::Normal;
    VirusPiece::Become(taken, TSpecialBlock::SuperVirus);
    EffectVirusInfect(cell, target);
}

void VirusTurns::EffectVirusInfect(Position from, Position to) {
    // Both callers have already put the virus into the target cell, so its kind is read there and
    // not from the cell it left.
    const TSpecialBlock kind = m_blockArea.GetBlock(to)->special;
    const std::string_view flight = kind == TSpecialBlock::SuperVirus     ? "VirusL3Move"
                                    : kind == TSpecialBlock::FissionVirus ? "VirusL2Move"
                                                                          : "VirusL1Move";
    // The piece that was given back counts for its own target again.
    if (GameBlock* left = m_blockArea.GetGameBlock(from)) left->RefreshBlockSprite();
    m_view.PlayVirusMove(from, to, kind);
    m_view.PlaySound("CreateCream");
    m_logic.WhenEnded(m_view.GetDuration(flight), [this, to] { ShowVirus(to); });
}

void VirusTurns::ShowVirus(Position cell) {
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    // Timers call this later, when the cell may have been emptied or hold a piece that is no
    // virus.
    if (block == nullptr) return;
    block->RefreshBlockSprite();
    if (block->IsVirus()) block->m_winkstartTime = m_blockArea.CurTime + NextWink(block->special);
}

float VirusTurns::VirusFission() {
    float time = 0;
    SpecialCounter& viruses = m_blockArea.GetSpecialCounter(TSpecialBlock::Virus);
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::FissionVirus || block->specialHitCount >= 1 ||
            m_blockArea.IsCovered(cell))
            continue;
        // A split adds two plain viruses to the counter: one for this piece and one more below for
        // the neighbour. Without a fitting neighbour only the first is added.
        viruses.AddScheduled(1);
        const SepcialDropConfig& virus = SepcialDropConfig::Of(TSpecialBlock::Virus);
        block->special = TSpecialBlock::Virus;
        block->IndirectionEat = virus.needIndirectionEat;
        block->specialHitCount = virus.hitCount;

        Position target = Position::UnAvailablePos;
        // Takes the first fitting side in the fixed order of StraightDirections, with no random
        // draw.
        for (const TDirection side : StraightDirections) {
            const Position next = GoTo(cell, side);
            if (!Spreading::CanSpreadTo(m_blockArea, next) || m_blockArea.GetBlock(next)->IsDroping()) continue;
            target = next;
            break;
        }
        if (target.IsAvailable()) {
            viruses.AddScheduled(1);
            VirusPiece::Cover(*m_blockArea.GetBlock(target), TSpecialBlock::Virus);
        }
        time = EffectVirusFission(cell, target);
    }
    return time;
}

// Without a neighbour to infect, the virus only changes in place.
float VirusTurns::EffectVirusFission(Position from, Position to) {
    const float clone = m_view.GetDuration("VirusL1Clone");
    const float appear = m_view.GetDuration("BlockGenerate");
    // The piece comes up as the virus that it is now.
    m_blockArea.GetBlock(from)->RefreshBlockSprite();
    m_view.PlayVirusFission(from, to);
    const bool splits = to.IsAvailable();
    if (splits) m_logic.WhenEnded(SplitDelay + clone, [this, to] { ShowVirus(to); });
    // The two cells follow their own timers. In a split the old cell is shown after 0.2 seconds
    // plus appear, and the new one after 0.2 seconds plus clone; without a split the old cell is
    // shown after clone alone.
    m_logic.WhenEnded(splits ? SplitDelay + appear : clone, [this, from] {
        m_view.PlaySound("CreateCream");
        ShowVirus(from);
        m_logic.ClearHelpPoint();
    });
    return std::max({clone, appear, m_view.GetDuration("VirusL2Eat")});
}

float VirusTurns::EffectSuperVirusRecovery() {
    float time = 0;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::SuperVirus) continue;
        block->specialHitCount = std::min(block->specialHitCount, FullHits());
        if (block->specialHitCount != 1) continue;
        // Healing takes two calls that find the count at 1: the first raises WaitingStep from 0 to
        // 1, the second starts the recovery, which resets it to 0.
        if (block->WaitingStep != 1) {
            ++block->WaitingStep;
        } else if (!GameEnviroment::Instance().AgileTestMode) {
            RecoverSuperVirus(cell);
        } else {
            time = m_view.GetDuration("VirusL3Recover");
            m_view.PlayAnimation({.name = "VirusL3Recover", .cell = cell});
            m_logic.WhenEnded(time, [this, cell] { RecoverSuperVirus(cell); });
        }
    }
    return time;
}

void VirusTurns::RecoverSuperVirus(Position cell) {
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    if (block == nullptr || block->special != TSpecialBlock::SuperVirus) return;
    block->specialHitCount = FullHits();
    block->WaitingStep = 0;
    block->RefreshBlockSprite();
    block->Wink();
}

void VirusTurns::VirusRandomWink() {
    const auto none = [this](TSpecialBlock kind) { return m_blockArea.GetSpecialCounter(kind).currentCount() <= 0; };
    if (none(TSpecialBlock::Virus) && none(TSpecialBlock::FissionVirus) && none(TSpecialBlock::SuperVirus)) return;
    const double now = m_logic.Now();
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || !block->IsVirus()) continue;
        // Drawn on each call but used only when a wink is due. A plain virus with m_winkstartTime
        // 9.5 winks when now is 10, and its next time then lies between 12 and 15.
        block->m_winkDelayTime = NextWink(block->special);
        if (block->m_winkstartTime >= now) continue;
        block->Wink();
        block->m_winkstartTime = now + block->m_winkDelayTime;
    }
}

#include "obstacles/ChocolateTurn.h"

#include "core/GlobalVars.h"
#include "play/GameLogic.h"

namespace {

struct Growth {
    Position target;
    Position source;
};
using Growths = InlineList<Growth, BoardCellCount>;

void AddGrowth(Growths& growths, Position target, Position source) {
    for (const Growth& growth : growths)
        if (growth.target == target) return;
    growths.Add({target, source});
}

bool IsSpared(TSpecialBlock special) {
    return special == TSpecialBlock::Key || special == TSpecialBlock::Flame;
}

bool IsPlain(TSpecialBlock special) {
    return special == TSpecialBlock::Normal || special == TSpecialBlock::ColorBubble ||
           special == TSpecialBlock::TimeBomb;
}

}  // namespace

float ChocolateTurn::GenChocolate(Spreading& turn) {
    m_blockArea.m_needGrowChocolate = false;
    // Viruses that have taken all there was gave back others.
    if (turn.m_normalCanUsePosList.Empty() && turn.m_bombCanUsePosList.Empty())
        turn.FindNormalCanUsePosAndBombCanUsePosThenToList();
    PlayingStageData.CalcChocoCount();

    Growths plain, special;
    for (const Position source : UsedCells()) {
        if (!PlayingStageData.CheckFlag(source.x, source.y, GridFlag::Chocolate | GridFlag::ChocolateMachine) ||
            m_blockArea.IsBehindClosedDoor(source) || m_blockArea.IsShielded(source))
            continue;
        for (const TDirection side : StraightDirections) {
            const Position next = GoTo(source, side);
            if (!Spreading::CanSpreadTo(m_blockArea, next) || m_blockArea.HasRopes(source.x, source.y, side)) continue;
            const TSpecialBlock kind = m_blockArea.GetBlock(next)->special;
            if (IsPlain(kind)) {
                if (turn.m_normalCanUsePosList.Contains(next)) AddGrowth(plain, next, source);
            } else if (!IsSpared(kind) && turn.m_bombCanUsePosList.Contains(next)) {
                AddGrowth(special, next, source);
            }
        }
    }
    const Growths& growths = plain.Empty() ? special : plain;
    if (growths.Empty()) return 0;
    const Growth& growth = growths[m_blockArea.m_gameSeed.Next(0, growths.Count())];
    GrowChocolate(growth.source, growth.target);
    return EffectChocolateGrow(growth.source, growth.target);
}

void ChocolateTurn::GrowChocolate(Position source, Position target) {
    if (GameBlock* covered = m_blockArea.GetGameBlock(target)) m_view.CoverPiece(*covered);
    m_blockArea.DisplaceBlock(target);
    PlayingStageData.ClearFlag(target.x, target.y, GridFlag::GenerateCap);
    PlayingStageData.AddFlag(target.x, target.y, GridFlag::Chocolate | GridFlag::NotGenerateCap);
    m_blockArea.RefreshGridData(target.x, target.y);
    m_blockArea.RefreshGridData(source.x, source.y);
    ++PlayingStageData.SelfGrowBlockCount;
    RefreshChocoCollects();
}

// A target of chocolate asks for what has grown, too.
void ChocolateTurn::RefreshChocoCollects() {
    const int selfGrowBlockIndex = m_logic.FindColorCollectIndex(TBlockColor::SelfGrowBlock);
    if (selfGrowBlockIndex < 0) return;
    ++GlobalVars::CurStageData->CollectCount[selfGrowBlockIndex];
    m_logic.Head().RefreshTarget();
}

float ChocolateTurn::EffectChocolateGrow(Position growFrom, Position growTo) {
    const bool fromMachine = PlayingStageData.CheckFlag(growFrom.x, growFrom.y, GridFlag::ChocolateMachine);
    m_view.PlaySound("CreateCream");
    m_view.PlayChocolateGrow(growFrom, growTo, fromMachine);
    return m_view.GetDuration("ChocolateSelfGrow");
}

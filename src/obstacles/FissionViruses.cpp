// Splitting viruses: one whose hits are used up turns into a plain virus and puts another on a neighbour.
#include "obstacles/VirusPiece.h"
#include "play/GameLogic.h"

namespace {

constexpr float SplitDelay = 0.2f;  // seconds

}  // namespace

bool GameLogic::VirusFission() {
    bool infected = false;
    m_effectStateDuration = 0;
    SpecialCounter& viruses = m_blockArea.GetSpecialCounter(TSpecialBlock::Virus);
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::FissionVirus || block->specialHitCount >= 1 ||
            m_blockArea.IsCovered(cell))
            continue;
        viruses.AddScheduled(1);
        const SepcialDropConfig& virus = SepcialDropConfig::Of(TSpecialBlock::Virus);
        block->special = TSpecialBlock::Virus;
        block->IndirectionEat = virus.needIndirectionEat;
        block->specialHitCount = virus.hitCount;

        Position target = Position::UnAvailablePos;
        for (const TDirection side : StraightDirections) {
            const Position next = GoTo(cell, side);
            if (!CanSpreadTo(next) || m_blockArea.GetBlock(next)->IsDroping()) continue;
            target = next;
            break;
        }
        if (target.IsAvailable()) {
            viruses.AddScheduled(1);
            VirusPiece::Cover(*m_blockArea.GetBlock(target), TSpecialBlock::Virus);
            infected = true;
        }
        EffectVirusFission(cell, target);
    }
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
    return infected;
}

// Without a neighbour to infect, the virus only changes in place.
void GameLogic::EffectVirusFission(Position from, Position to) {
    const float clone = m_view.GetDuration("VirusL1Clone");
    const float appear = m_view.GetDuration("BlockGenerate");
    // It comes up as the virus that it is now.
    m_blockArea.GetBlock(from)->RefreshBlockSprite();
    m_view.PlayVirusFission(from, to);
    const bool splits = to.IsAvailable();
    if (splits) WhenEnded(SplitDelay + clone, [this, to] { ShowVirus(to); });
    WhenEnded(splits ? SplitDelay + appear : clone, [this, from] {
        m_view.PlaySound("CreateCream");
        ShowVirus(from);
        Hints.ClearHelpPoint();
    });
    RaiseEffectDuration(std::max({clone, appear, m_view.GetDuration("VirusL2Eat")}));
}

// Viruses take the place of pieces and keep them inside. Between two moves they spread, split and recover.
#include "board/GameUitil.h"
#include "engine/base/Random.h"
#include "obstacles/VirusPiece.h"
#include "play/GameLogic.h"

namespace {

constexpr float InfectionTime = 1.9f;  // seconds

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

}  // namespace

// Whether an obstacle may spread into the cell.
bool GameLogic::CanSpreadTo(Position cell) const {
    const LogicBlock* block = GameArea::CheckPosAvailable(cell) ? m_blockArea.GetBlock(cell) : nullptr;
    return block != nullptr && block->m_color != TBlockColor::None && !m_blockArea.IsCovered(cell) &&
           !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage);
}

void GameLogic::FindNormalCanUsePosAndBombCanUsePosThenToList() {
    m_blockArea.m_bombCanUsePosList.Clear();
    m_blockArea.m_normalCanUsePosList.Clear();
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->m_color == TBlockColor::None || !block->SelectAble() ||
            m_blockArea.IsCovered(cell) || PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage))
            continue;
        const TSpecialBlock special = block->special;
        if (special == TSpecialBlock::RandomBox || special == TSpecialBlock::Key) continue;
        const bool isBomb = GameUitil::IsBomb(special) && special != TSpecialBlock::FlyBomb;
        (isBomb ? m_blockArea.m_bombCanUsePosList : m_blockArea.m_normalCanUsePosList).Add(cell.ToInt());
    }
}

void GameLogic::FillUsableCells() {
    if (m_blockArea.m_normalCanUsePosList.Empty() && m_blockArea.m_bombCanUsePosList.Empty())
        FindNormalCanUsePosAndBombCanUsePosThenToList();
}

void GameLogic::ClearUsableCells() {
    m_blockArea.m_normalCanUsePosList.Clear();
    m_blockArea.m_bombCanUsePosList.Clear();
}

bool GameLogic::VirusInfect() {
    m_blockArea.m_needVirusInfect = false;
    FillUsableCells();
    auto& infected = m_blockArea.m_virusInfects;
    infected.Clear();
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->IsEating() || infected.Contains(cell.ToInt()) || m_blockArea.IsCovered(cell))
            continue;
        const bool spreads = block->special == TSpecialBlock::Virus ||
                             (block->special == TSpecialBlock::FissionVirus && block->specialHitCount != 0);
        if (spreads)
            MoveVirus(cell);
        else if (block->special == TSpecialBlock::SuperVirus && block->specialHitCount > 1)
            JumpSuperVirus(cell);
    }
    // The chocolate that grows in the same turn still needs the usable cells.
    if (!m_blockArea.m_needGrowChocolate) {
        ClearUsableCells();
        m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
    return !infected.Empty();
}

void GameLogic::MoveVirus(Position cell) {
    auto& infected = m_blockArea.m_virusInfects;
    InlineList<Position, 4> candidates;
    for (const TDirection side : StraightDirections) {
        const Position next = GoTo(cell, side);
        if (CanSpreadTo(next) && m_blockArea.GetBlock(next)->SelectAble() && !infected.Contains(next.ToInt()) &&
            !m_blockArea.HasRopes(cell.x, cell.y, side))
            candidates.Add(next);
    }
    if (candidates.Empty()) return;
    const Position target = candidates[m_blockArea.m_gameSeed.Next(0, candidates.Count())];
    infected[target.ToInt()] = cell.ToInt();
    m_blockArea.SetIdleStateEatPos(cell);
    m_blockArea.m_normalCanUsePosList.Remove(target.ToInt());
    m_blockArea.m_bombCanUsePosList.Remove(target.ToInt());

    LogicBlock& left = *m_blockArea.GetBlock(cell);
    LogicBlock& taken = *m_blockArea.GetBlock(target);
    const TSpecialBlock kind = left.special;
    VirusPiece::GiveBack(left);
    VirusPiece::Cover(taken, kind);
    taken.CollectIndex = FindColorCollectIndex(TBlockColor::Virus);
    EffectVirusInfect(cell, target);
}

void GameLogic::EffectVirusInfect(Position from, Position to) {
    const TSpecialBlock kind = m_blockArea.GetBlock(to)->special;
    const std::string_view flight = kind == TSpecialBlock::SuperVirus     ? "VirusL3Move"
                                    : kind == TSpecialBlock::FissionVirus ? "VirusL2Move"
                                                                          : "VirusL1Move";
    // The piece that was given back counts for its own target again.
    if (GameBlock* left = m_blockArea.GetGameBlock(from)) left->RefreshBlockSprite();
    m_view.PlayVirusMove(from, to, kind);
    m_view.PlaySound("CreateCream");
    WhenEnded(m_view.GetDuration(flight), [this, to] { ShowVirus(to); });
    RaiseEffectDuration(InfectionTime);
}

void GameLogic::ShowVirus(Position cell) {
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    if (block == nullptr) return;
    block->RefreshBlockSprite();
    if (block->IsVirus()) block->m_winkstartTime = m_blockArea.CurTime + NextWink(block->special);
}

void GameLogic::VirusRandomWink() {
    const auto none = [this](TSpecialBlock kind) { return m_blockArea.GetSpecialCounter(kind).currentCount() <= 0; };
    if (none(TSpecialBlock::Virus) && none(TSpecialBlock::FissionVirus) && none(TSpecialBlock::SuperVirus)) return;
    const double now = Now();
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || !block->IsVirus()) continue;
        block->m_winkDelayTime = NextWink(block->special);
        if (block->m_winkstartTime >= now) continue;
        block->Wink();
        block->m_winkstartTime = now + block->m_winkDelayTime;
    }
}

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

void GameLogic::FindNormalCanUsePosAndBombCanUsePosThenToList(Spreading& turn) const {
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (!CanSpreadTo(cell) || !block->SelectAble()) continue;
        const TSpecialBlock special = block->special;
        if (special == TSpecialBlock::RandomBox || special == TSpecialBlock::Key) continue;
        const bool isBomb = GameUitil::IsBomb(special) && special != TSpecialBlock::FlyBomb;
        (isBomb ? turn.bombs : turn.normal).Add(cell);
    }
}

void GameLogic::SpreadObstacles() {
    Spreading turn;
    // A booster may have hit the chocolate since the turn was due.
    if (m_blockArea.m_needVirusInfect) VirusInfect(turn);
    if (m_blockArea.m_needGrowChocolate) GenChocolate(turn);
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::VirusInfect(Spreading& turn) {
    m_blockArea.m_needVirusInfect = false;
    FindNormalCanUsePosAndBombCanUsePosThenToList(turn);
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->IsEating() || turn.infected.Contains(cell) || m_blockArea.IsCovered(cell))
            continue;
        const bool spreads = block->special == TSpecialBlock::Virus ||
                             (block->special == TSpecialBlock::FissionVirus && block->specialHitCount != 0);
        if (spreads)
            MoveVirus(cell, turn);
        else if (block->special == TSpecialBlock::SuperVirus && block->specialHitCount > 1)
            JumpSuperVirus(cell, turn);
    }
}

void GameLogic::MoveVirus(Position cell, Spreading& turn) {
    InlineList<Position, 4> candidates;
    for (const TDirection side : StraightDirections) {
        const Position next = GoTo(cell, side);
        if (CanSpreadTo(next) && m_blockArea.GetBlock(next)->SelectAble() && !turn.infected.Contains(next) &&
            !m_blockArea.HasRopes(cell.x, cell.y, side))
            candidates.Add(next);
    }
    if (candidates.Empty()) return;
    const Position target = candidates[m_blockArea.m_gameSeed.Next(0, candidates.Count())];
    turn.infected.Add(target);
    m_blockArea.SetIdleStateEatPos(cell);
    turn.normal.Remove(target);
    turn.bombs.Remove(target);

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

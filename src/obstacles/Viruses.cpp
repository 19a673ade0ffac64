// Viruses take the place of pieces and keep them inside. Between two moves they spread, split and recover.
#include "core/GameEnviroment.h"
#include "engine/base/Random.h"
#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float InfectionTime = 1.9f;
constexpr float SplitDelay = 0.2f;

constexpr int SuperVirusHits = 2;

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

void SavePiece(LogicBlock& block) {
    block.saveSpecial = block.special;
    block.saveColor = block.m_color;
    block.saveSpecialHitCount = block.specialHitCount;
}

void BecomeVirus(LogicBlock& block, TSpecialBlock kind) {
    block.IndirectionEat = true;
    block.m_color = TBlockColor::None;
    block.special = kind;
    block.specialHitCount = SepcialDropConfig::Of(kind).hitCount;
}

void GiveBackPiece(LogicBlock& block) {
    block.m_curState = BlockState::Normal;
    block.IndirectionEat = false;
    block.special = block.saveSpecial;
    block.m_color = block.saveColor;
    block.specialHitCount = block.saveSpecialHitCount;
}

}  // namespace

// Whether an obstacle may spread into the cell.
bool GameLogic::CanSpreadTo(Position cell) const {
    const LogicBlock* block = GameArea::CheckPosAvailable(cell) ? m_blockArea.GetBlock(cell) : nullptr;
    return block != nullptr && block->m_color != TBlockColor::None && !m_blockArea.IsCovered(cell) &&
           !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage);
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
    GiveBackPiece(left);
    SavePiece(taken);
    BecomeVirus(taken, kind);
    taken.CollectIndex = FindColorCollectIndex(TBlockColor::Virus);
    EffectVirusInfect(cell, target);
}

// It destroys the piece it lands on, and leaves its own cell empty.
void GameLogic::JumpSuperVirus(Position cell) {
    const auto take = [this](auto& cells) {
        const int place = m_blockArea.m_gameSeed.Next(0, cells.Count());
        const int key = cells[place];
        cells.RemoveAt(place);
        return Position::CreatePosition(key);
    };
    Position target;
    if (!m_blockArea.m_normalCanUsePosList.Empty())
        target = take(m_blockArea.m_normalCanUsePosList);
    else if (!m_blockArea.m_bombCanUsePosList.Empty())
        target = take(m_blockArea.m_bombCanUsePosList);
    else
        return;
    m_blockArea.m_virusInfects[target.ToInt()] = cell.ToInt();
    m_blockArea.MakeBlockFree(cell);

    LogicBlock& taken = *m_blockArea.GetBlock(target);
    if (taken.special != TSpecialBlock::Normal) {
        SpecialCounter& destroyed = m_blockArea.GetSpecialCounter(taken.special);
        destroyed.AddCurrentCount(-1);
        --destroyed.dropDownCount;
    }
    taken.saveSpecial = TSpecialBlock::Normal;
    BecomeVirus(taken, TSpecialBlock::SuperVirus);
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

bool GameLogic::VirusFission() {
    bool infected = false;
    m_effectStateDuration = 0;
    SpecialCounter& viruses = m_blockArea.GetSpecialCounter(TSpecialBlock::Virus);
    const auto countOne = [&viruses] {
        viruses.AddCurrentCount(1);
        ++viruses.dropDownCount;
    };
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::FissionVirus || block->specialHitCount >= 1 ||
            m_blockArea.IsCovered(cell))
            continue;
        countOne();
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
            countOne();
            LogicBlock& taken = *m_blockArea.GetBlock(target);
            SavePiece(taken);
            BecomeVirus(taken, TSpecialBlock::Virus);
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
    m_view.PlayVirusFission(from, to);
    const bool splits = to.IsAvailable();
    if (splits) WhenEnded(SplitDelay + clone, [this, to] { ShowVirus(to); });
    WhenEnded(splits ? SplitDelay + appear : clone, [this, from] {
        m_view.PlaySound("CreateCream");
        ShowVirus(from);
        ClearHelpPoint();
    });
    RaiseEffectDuration(std::max({clone, appear, m_view.GetDuration("VirusL2Eat")}));
}

void GameLogic::EffectSuperVirusRecovery() {
    m_effectStateDuration = 0;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::SuperVirus) continue;
        block->specialHitCount = std::min(block->specialHitCount, SuperVirusHits);
        if (block->specialHitCount != 1) continue;
        if (block->WaitingStep != 1) {
            ++block->WaitingStep;
        } else if (!GameEnviroment::Instance().AgileTestMode) {
            RecoverSuperVirus(cell);
        } else {
            const float time = m_view.GetDuration("VirusL3Recover");
            m_view.PlayAnimation({.name = "VirusL3Recover", .cell = cell});
            WhenEnded(time, [this, cell] { RecoverSuperVirus(cell); });
            RaiseEffectDuration(time);
        }
    }
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::RecoverSuperVirus(Position cell) {
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    if (block == nullptr || block->special != TSpecialBlock::SuperVirus) return;
    block->specialHitCount = SuperVirusHits;
    block->WaitingStep = 0;
    block->RefreshBlockSprite();
    block->Wink();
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

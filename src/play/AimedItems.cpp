#include "play/AimedItems.h"

#include "board/CellObstacles.h"
#include "board/GameUitil.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/PieceSwap.h"

namespace {

// What the hammer may hit on a cell without a piece.
constexpr GridFlag HammerTargets = HitFromBeside | GridFlag::Cage;

}  // namespace

bool AimedItems::CanAimAt(PurchasedItem item, Position cell) const {
    const LogicBlock* block = m_blockArea.GetBlock(cell);
    switch (item) {
        case PurchasedItem::ItemInGame_Hammer:
            return true;
        case PurchasedItem::ItemInGame_Rainbow:
            return block != nullptr && block->m_color <= TBlockColor::Cyan && block->CurState() == BlockState::Normal &&
                   block->special == TSpecialBlock::Normal;
        case PurchasedItem::ItemInGame_Exchange:
            return CanExchange(cell) && !block->IsDroping();
        default:
            return false;
    }
}

bool AimedItems::CanHammerEat(Position cell) const {
    if (const LogicBlock* block = m_blockArea.GetBlock(cell))
        return block->special != TSpecialBlock::Nut &&
               !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) &&
               !m_blockArea.IsBehindClosedDoor(cell);
    if (PlayingStageData.CheckFlag(cell.x, cell.y, HammerTargets)) return true;
    if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) || m_blockArea.IsBehindClosedDoor(cell) ||
        PlayingStageData.specialBlockData == nullptr)
        return false;
    const SpecialBlock* special = PlayingStageData.specialBlockData->GetSpecialBlock(cell);
    return special != nullptr && special->CanHammerEat();
}

bool AimedItems::HammerEat(Position cell) {
    // While the hammer came down, something else may have come there.
    if (!CanHammerEat(cell)) return false;
    SpecialBlockData* specials = m_blockArea.SpecialBlocks();
    if (specials != nullptr && specials->HitByHammer(cell)) {
        CountHammer();
        m_blockArea.DropDown();
        specials->ResetSpecialHitFlag();
        return true;
    }
    if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::CollectBox) || m_blockArea.GetBlock(cell) == nullptr) {
        if (!m_blockArea.Obstacles->HitObstacle(cell, TBlockColor::None, false).value_or(false)) return false;
        CountHammer();
        m_blockArea.DropDown();
        return true;
    }
    if (!HammerPiece(cell)) return false;
    CountHammer();
    return true;
}

void AimedItems::CountHammer() {
    ++m_useHammerCount;
    if (StatisticsData* statistics = GameLogic::Statistics())
        statistics->MaxUseHammerInGame = std::max(statistics->MaxUseHammerInGame, m_useHammerCount);
}

// A new hit, whatever the cascade has done to the piece before. One that falls lets it pass, down to the jelly.
bool AimedItems::HammerPiece(Position cell) {
    LogicBlock& block = *m_blockArea.GetBlock(cell);
    if (block.special == TSpecialBlock::Flame || block.IsEating()) return false;
    const auto state = [&] {
        return std::tuple(PlayingStageData.GridData[cell.x][cell.y], block.specialHitCount, block.IsEating());
    };
    const auto before = state();
    const bool splits = block.special == TSpecialBlock::FissionVirus && block.specialHitCount > 0 && !block.IsDroping();
    m_blockArea.OnDropEndResetLogicFlag(cell.x, cell.y);
    block.hitBy = HitType::Item;
    m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect});
    for (const Position other : AllCells()) m_blockArea.Grid(other).hasProcessThingsAround = false;
    if (block.special == TSpecialBlock::Syrup) m_blockArea.OnDropEndResetLogicFlag(cell.x, cell.y);
    if (splits) FissionByHammer(block, cell);
    const bool hasHit = state() != before;
    m_blockArea.DropDown();
    return hasHit;
}

// The virus shakes, then splits. Like one that a bomb has dazed, it no longer counts.
void AimedItems::FissionByHammer(LogicBlock& block, Position cell) {
    m_blockArea.GetSpecialCounter(TSpecialBlock::FissionVirus).AddScheduled(-1);
    block.specialHitCount = 0;
    block.RefreshBlockSprite();
    m_view.PlayAnimation({.name = "virusfissionShake", .cell = cell});
    m_logic.WhenEnded(m_view.GetDuration("virusfissionShake"), [this] {
        m_view.PlaySound("CreateCream");
        m_blockArea.m_needVirusFission = true;
        // While something else plays or falls, the next drop end lets it split.
        if (m_logic.GetGameFlow() == TGameFlow::EGameState_Playing && m_logic.IsBoardStill())
            m_blockArea.Host().SetSpecialEffectState(TSpecialEffect::EL2VirusFission, 0);
    });
}

void AimedItems::ItemEatAColor(TBlockColor color) {
    if (!GameUitil::IsPlainColor(color)) return;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->m_color != color || !SepcialDropConfig::Of(block->special).hasColor ||
            m_blockArea.IsCovered(cell) || PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage))
            continue;
        m_view.PlayItemAColor(*block);
        ++m_piecesInSweep;
        m_logic.WhenEnded(m_view.GetDuration("ItemAColor"), [this, block, color] { EatSwept(*block, color); });
    }
}

// The piece that the sweep aimed at goes wherever it is by now, once it has landed.
void AimedItems::EatSwept(LogicBlock& block, TBlockColor color) {
    const Position cell = block.Cell();
    const bool isThere = m_blockArea.GetBlock(cell) == &block && block.m_color == color && !block.IsEating();
    if (isThere && block.CurState() == BlockState::Moving) {
        m_logic.WhenEnded(0, [this, &block, color] { EatSwept(block, color); });
        return;
    }
    --m_piecesInSweep;
    if (!isThere) return;
    m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect});
    if (!block.IsEating()) block.StopAnim();  // it stays, and is seen again
}

// Whether the exchange booster may move the cell's piece, once that lies still.
bool AimedItems::CanExchange(Position cell) const {
    const LogicBlock* block = m_blockArea.GetBlock(cell);
    return block != nullptr && !block->IsEating() && SepcialDropConfig::Of(block->special).exchange &&
           block->special != TSpecialBlock::Nut && block->special != TSpecialBlock::Flame &&
           !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage) && !m_blockArea.IsHeldInBox(cell) &&
           !m_blockArea.IsBehindClosedDoor(cell) &&
           (PlayingStageData.specialBlockData == nullptr || PlayingStageData.specialBlockData->CanMove(cell));
}

void AimedItems::SelectFirstExchangeBlock(Position cell) {
    if (m_isUsingExchangeItem) return;
    m_firstSelectedExchangePos = cell;
    m_exchangeChoice = m_blockArea.GetBlock(cell);
    m_view.MarkExchange(cell, true);
}

// The choice ends where the piece is gone or held.
void AimedItems::FollowExchangeChoice() {
    if (m_exchangeChoice == nullptr || m_isUsingExchangeItem) return;
    const Position cell = m_exchangeChoice->Cell();
    if (m_blockArea.GetBlock(cell) == m_exchangeChoice && CanExchange(cell)) {
        m_firstSelectedExchangePos = cell;
    } else {
        CancelExchangeBlock();
        m_logic.Windows().OnExchangeChoiceLost();
    }
}

void AimedItems::CancelExchangeBlock() {
    if (m_firstSelectedExchangePos.IsAvailable()) m_view.MarkExchange(m_firstSelectedExchangePos, false);
    m_firstSelectedExchangePos.MakeItUnAvailable();
    m_exchangeChoice = nullptr;
}

bool AimedItems::SelectSecondExchangeBlock(Position second, std::function<void()> done) {
    const Position first = m_firstSelectedExchangePos;
    if (m_isUsingExchangeItem || !first.IsAvailable()) return false;
    if (!CanAimAt(PurchasedItem::ItemInGame_Exchange, first) || !CanAimAt(PurchasedItem::ItemInGame_Exchange, second))
        return false;
    m_isUsingExchangeItem = true;
    m_exchangeDone = std::move(done);
    m_view.PlaySound("Move");
    m_view.ShowExchangeHand(m_blockArea.GetGameBlock(first));
    m_logic.AddDelayFunc(m_logic.Swap->CarryBlocks(first, second), [this, first, second] {
        InGameItemExchangeUse(first, second);
        if (const std::function<void()> done = std::exchange(m_exchangeDone, nullptr)) done();
        m_view.ShowExchangeHand(nullptr);
        m_isUsingExchangeItem = false;
    });
    return true;
}

// Both pieces lie in their new cells; a nut that has come to an exit leaves the board.
void AimedItems::InGameItemExchangeUse(Position first, Position second) {
    const auto isExit = [this](Position cell) {
        return PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::FruitExit);
    };
    const Position exit = isExit(first) ? first : isExit(second) ? second : Position::UnAvailablePos;
    CancelExchangeBlock();
    if (exit.IsAvailable()) {
        const LogicBlock* block = m_blockArea.GetBlock(exit);
        if (block != nullptr && block->special == TSpecialBlock::Nut) m_blockArea.EatNut(exit.x, exit.y);
    }
    m_blockArea.DropDown();
}

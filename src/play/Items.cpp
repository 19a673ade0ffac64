// The boosters that the player aims at the board while a level runs. None of them takes a move.
#include "board/GameUitil.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// What the hammer may hit on a cell without a piece.
constexpr GridFlag HammerTargets = HitFromBeside | GridFlag::Cage;

constexpr int CarriedDepth = 500;

}  // namespace

bool GameLogic::CanHammerEat(Position cell) const {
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

bool GameLogic::HammerEat(Position cell) {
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
        if (!m_blockArea.HitObstacle(cell, TBlockColor::None, false).value_or(false)) return false;
        CountHammer();
        m_blockArea.DropDown();
        return true;
    }
    if (!HammerPiece(cell)) return false;
    CountHammer();
    return true;
}

void GameLogic::CountHammer() {
    ++m_useHammerCount;
    if (StatisticsData* statistics = Statistics())
        statistics->MaxUseHammerInGame = std::max(statistics->MaxUseHammerInGame, m_useHammerCount);
}

// A new hit, whatever the cascade has done to the piece before. One that falls lets it pass, down to the jelly.
bool GameLogic::HammerPiece(Position cell) {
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
void GameLogic::FissionByHammer(LogicBlock& block, Position cell) {
    m_blockArea.GetSpecialCounter(TSpecialBlock::FissionVirus).AddScheduled(-1);
    block.specialHitCount = 0;
    block.RefreshBlockSprite();
    m_view.PlayAnimation({.name = "virusfissionShake", .cell = cell});
    WhenEnded(m_view.GetDuration("virusfissionShake"), [this] {
        m_view.PlaySound("CreateCream");
        m_blockArea.m_needVirusFission = true;
        // While something else plays or falls, the next drop end lets it split.
        if (m_gameFlow == TGameFlow::EGameState_Playing && IsBoardStill())
            SetSpecialEffectState(TSpecialEffect::EL2VirusFission, 0);
    });
}

void GameLogic::ItemEatAColor(TBlockColor color) {
    if (!GameUitil::IsPlainColor(color)) return;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->m_color != color || !SepcialDropConfig::Of(block->special).hasColor ||
            m_blockArea.IsCovered(cell) || PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage))
            continue;
        m_view.PlayItemAColor(*block);
        ++m_piecesInSweep;
        WhenEnded(m_view.GetDuration("ItemAColor"), [this, block, color] { EatSwept(*block, color); });
    }
}

// The piece that the sweep aimed at goes wherever it is by now, once it has landed.
void GameLogic::EatSwept(LogicBlock& block, TBlockColor color) {
    const Position cell = block.Cell();
    const bool isThere = m_blockArea.GetBlock(cell) == &block && block.m_color == color && !block.IsEating();
    if (isThere && block.CurState() == BlockState::Moving) {
        WhenEnded(0, [this, &block, color] { EatSwept(block, color); });
        return;
    }
    --m_piecesInSweep;
    if (!isThere) return;
    m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect});
    if (!block.IsEating()) block.StopAnim();  // it stays, and is seen again
}

// Whether the exchange booster may move the cell's piece, once that lies still.
bool GameLogic::CanExchange(Position cell) const {
    const LogicBlock* block = m_blockArea.GetBlock(cell);
    return block != nullptr && !block->IsEating() && SepcialDropConfig::Of(block->special).exchange &&
           block->special != TSpecialBlock::Nut && block->special != TSpecialBlock::Flame &&
           !PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage) && !m_blockArea.IsHeldInBox(cell) &&
           !m_blockArea.IsBehindClosedDoor(cell) &&
           (PlayingStageData.specialBlockData == nullptr || PlayingStageData.specialBlockData->CanMove(cell));
}

void GameLogic::SelectFirstExchangeBlock(Position cell) {
    if (m_isUsingExchangeItem) return;
    m_firstSelectedExchangePos = cell;
    m_exchangeChoice = m_blockArea.GetBlock(cell);
    m_view.MarkExchange(cell, true);
}

// The chosen piece may fall on while the player looks for the other one. The choice ends where it is gone or held.
void GameLogic::FollowExchangeChoice() {
    if (m_exchangeChoice == nullptr || m_isUsingExchangeItem) return;
    const Position cell = m_exchangeChoice->Cell();
    if (m_blockArea.GetBlock(cell) == m_exchangeChoice && CanExchange(cell)) {
        m_firstSelectedExchangePos = cell;
    } else {
        CancelExchangeBlock();
        m_windows->OnExchangeChoiceLost();
    }
}

void GameLogic::CancelExchangeBlock() {
    if (m_firstSelectedExchangePos.IsAvailable()) m_view.MarkExchange(m_firstSelectedExchangePos, false);
    m_firstSelectedExchangePos.MakeItUnAvailable();
    m_exchangeChoice = nullptr;
}

// The two pieces change places over any distance, and need not match.
bool GameLogic::SelectSecondExchangeBlock(Position second, std::function<void()> done) {
    const Position first = m_firstSelectedExchangePos;
    if (m_isUsingExchangeItem || !first.IsAvailable()) return false;
    if (!CanAimAt(PurchasedItem::ItemInGame_Exchange, first) || !CanAimAt(PurchasedItem::ItemInGame_Exchange, second))
        return false;
    m_selectedPos = {first, second};
    for (const Position cell : m_selectedPos)
        if (LogicBlock* block = m_blockArea.GetBlock(cell)) block->SetDepth(CarriedDepth);
    m_isUsingExchangeItem = true;
    m_exchangeDone = std::move(done);
    m_view.PlaySound("Move");
    m_view.ShowExchangeHand(m_blockArea.GetGameBlock(first));
    m_exchangeMoveTime = std::sqrt(static_cast<float>(Position::GetSqrtDistance(first, second))) *
                         CapsConfig::Instance->ExchangeItemMoveTimePerBlock;
    m_blockArea.ExchangeBlock(first, second);
    m_changeBack = true;
    timerMoveBlock = Now();
    AddDelayFunc(m_exchangeMoveTime, [this, first, second] {
        InGameItemExchangeUse(first, second);
        if (const std::function<void()> done = std::exchange(m_exchangeDone, nullptr)) done();
        m_view.ShowExchangeHand(nullptr);
        m_isUsingExchangeItem = false;
    });
    return true;
}

// Both pieces lie in their new cells; a nut that has come to an exit leaves the board.
void GameLogic::InGameItemExchangeUse(Position first, Position second) {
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

// The boosters that the player aims at the board while a level runs. None of them takes a move.
#include "board/GameUitil.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// What the hammer may hit on a cell without a piece.
constexpr GridFlag HammerTargets = AnyStone | GridFlag::Chocolate | GridFlag::BigBlock | GridFlag::Cage |
                                   GridFlag::Flower | GridFlag::JetBottle | GridFlag::CollectBox;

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
    SpecialBlockData* specials = m_blockArea.SpecialBlocks();
    if (specials != nullptr && specials->HitByHammer(cell)) {
        CountHammer();
        m_blockArea.DropDown();
        specials->ResetSpecialHitFlag();
        return true;
    }
    if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::CollectBox) || m_blockArea.GetBlock(cell) == nullptr) {
        if (!HammerObstacle(cell)) return false;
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
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics())
        statistics->MaxUseHammerInGame = std::max(statistics->MaxUseHammerInGame, m_useHammerCount);
}

bool GameLogic::HammerPiece(Position cell) {
    LogicBlock& block = *m_blockArea.GetBlock(cell);
    const TSpecialBlock special = block.special;
    block.hitBy = HitType::Item;
    if (special == TSpecialBlock::Flame) return false;
    m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect});
    for (const Position other : AllCells()) m_blockArea.Grid(other).hasProcessThingsAround = false;
    if (!m_blockArea.DropDown()) {
        if (special == TSpecialBlock::Syrup) m_blockArea.OnDropEndResetLogicFlag(cell.x, cell.y);
        if (special == TSpecialBlock::FissionVirus) FissionByHammer(block, cell);
    }
    return true;
}

// The virus shakes, then splits.
void GameLogic::FissionByHammer(LogicBlock& block, Position cell) {
    block.specialHitCount = 0;
    block.RefreshBlockSprite();
    m_view.PlayAnimation({.name = "virusfissionShake", .cell = cell});
    WhenEnded(m_view.GetDuration("virusfissionShake"), [this] {
        m_view.PlaySound("CreateCream");
        m_blockArea.m_needVirusFission = true;
        // While something else plays, the next drop end lets it split.
        if (m_gameFlow == TGameFlow::EGameState_Playing) SetSpecialEffectState(TSpecialEffect::EL2VirusFission, 0);
    });
}

bool GameLogic::HammerObstacle(Position cell) {
    const auto has = [&](GridFlag flag) { return PlayingStageData.CheckFlag(cell.x, cell.y, flag); };
    if (m_blockArea.GetBlock(cell) == nullptr) {
        if (has(GridFlag::Chocolate)) return m_blockArea.HitChocolate(cell), true;
        if (has(AnyStone)) return m_blockArea.HitStone(cell), true;
        if (has(GridFlag::BigBlock)) return m_blockArea.HitBigGrid(cell, false), true;
        if (has(GridFlag::Flower)) return m_blockArea.HitFlower(cell, TBlockColor::None), true;
        if (has(GridFlag::JetBottle)) return m_blockArea.HitJetBottle(cell.x, cell.y), true;
    }
    if (has(GridFlag::CollectBox)) return m_blockArea.HitCollectBox(cell), true;
    return false;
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

void GameLogic::SelectFirstExchangeBlock(Position cell) {
    if (m_isUsingExchangeItem) return;
    m_firstSelectedExchangePos = cell;
    m_view.MarkExchange(cell, true);
}

void GameLogic::CancelExchangeBlock() {
    if (m_firstSelectedExchangePos.IsAvailable()) m_view.MarkExchange(m_firstSelectedExchangePos, false);
    m_firstSelectedExchangePos.MakeItUnAvailable();
}

// The two pieces change places over any distance, and need not match.
void GameLogic::SelectSecondExchangeBlock(Position second, std::function<void()> done) {
    if (m_isUsingExchangeItem || !m_firstSelectedExchangePos.IsAvailable()) return;
    const Position first = m_firstSelectedExchangePos;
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
    AddDelayFunc(m_exchangeMoveTime, [this, second] {
        InGameItemExchangeUse(second);
        if (const std::function<void()> done = std::exchange(m_exchangeDone, nullptr)) done();
        m_view.ShowExchangeHand(nullptr);
        m_isUsingExchangeItem = false;
    });
}

// Both pieces lie in their new cells; a nut that has come to an exit leaves the board.
void GameLogic::InGameItemExchangeUse(Position second) {
    const Position first = m_firstSelectedExchangePos;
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

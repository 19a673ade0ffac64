// The boosters that the player aims at the board while a level runs. None of them takes a move.
#pragma once

#include <functional>

#include "core/PurchasedItem.h"
#include "play/LevelPart.h"

// What they are in the middle of. It is made new when a level is left.
struct ItemsAtWork {
    int m_useHammerCount = 0;
    int m_piecesInSweep = 0;  // of the colour sweep, which can't be seen until they are hit
    Position m_firstSelectedExchangePos = Position::UnAvailablePos;
    const LogicBlock* m_exchangeChoice = nullptr;  // the piece that wears the mark
    bool m_isUsingExchangeItem = false;
    std::function<void()> m_exchangeDone;
};

class AimedItems : private LevelPart, private ItemsAtWork {
public:
    explicit AimedItems(GameLogic& logic) : LevelPart(logic) {}
    // The level is left.
    void Forget() { static_cast<ItemsAtWork&>(*this) = ItemsAtWork(); }

    // Whether the player may choose the cell for the item. What the hammer can't hit there says so.
    bool CanAimAt(PurchasedItem item, Position cell) const;

    bool CanHammerEat(Position cell) const;
    // Whether the hammer did something; else it is not spent.
    bool HammerEat(Position cell);

    void ItemEatAColor(TBlockColor color);
    // Pieces are on their way to those of that colour.
    bool IsSweeping() const { return m_piecesInSweep > 0; }

    // Where the piece lies by now that was chosen first for an exchange; unavailable while there is none.
    Position FirstSelectedExchangePos() const { return m_firstSelectedExchangePos; }
    void SelectFirstExchangeBlock(Position cell);
    // Once a step: the chosen piece may fall on while the player looks for the other one.
    void FollowExchangeChoice();
    void CancelExchangeBlock();
    // Exchanges them over any distance, whether they match or not; false where either can't be moved now.
    bool SelectSecondExchangeBlock(Position second, std::function<void()> done);

private:
    void CountHammer();
    bool HammerPiece(Position cell);
    void FissionByHammer(LogicBlock& block, Position cell);
    void EatSwept(LogicBlock& block, TBlockColor color);
    bool CanExchange(Position cell) const;
    void InGameItemExchangeUse(Position first, Position second);
};

// Boosters that change the opening board before the first move. Their cells are drawn from a generator of their own, so
// that they don't change the board that a seed makes.
#pragma once

#include <random>
#include <vector>

#include "core/PurchasedItem.h"
#include "play/LevelPart.h"
#include "play/LevelPlayer.h"
#include "play/Partner.h"

class StartBoosters : private LevelPart {
public:
    StartBoosters(GameLogic& logic, const Partner<LevelPlayer>& player) : LevelPart(logic), m_player(player) {}
    // Seeds the choice of cells, which is otherwise different in every run.
    void SeedBoosters(int seed) { m_uirandom.seed(static_cast<uint32_t>(seed)); }
    // The level is left.
    void Forget() {
        m_pregameItemHintBlocks.clear();
        m_afterTutorial.clear();
        m_paid.clear();
        m_free = PurchasedItem::None;
    }

    // Places those of this level's start.
    void AddPreGameItems();
    // The same where the board was a tutorial's until now, with the pieces that have waited for its end.
    void AddAfterTutorial();
    // The player leaves before the first move: he has what he took along again.
    void GiveBack();
    // What this level has taken from the player, and the one won with a video, if any.
    const std::vector<PurchasedItem>& Paid() const { return m_paid; }
    PurchasedItem Free() const { return m_free; }
    // Places and shows the one that a video on the board has brought.
    void AddWonItem(PurchasedItem item);
    // Places one booster; false when it can't be. `isAds`: it costs the player nothing.
    bool AddPregameItem(PurchasedItem item, bool isAds);
    // Flies the placed boosters in.
    void PlayPreItemAnim();
    // Turns plain pieces into special ones, which fly in as boosters do; after the tutorial, where there is one.
    // Nothing happens where hardly any piece is plain.
    void AddStartPieces(const std::vector<TSpecialBlock>& kinds);

private:
    struct PreGameItems {
        LogicBlock* block = nullptr;
        TSpecialBlock special = TSpecialBlock::Normal;  // that it has become
        PieceName img;
    };

    PositionList PlainPieces() const;
    Position TakeAny(PositionList& cells);
    void PlaceStartPiece(Position cell, TSpecialBlock special);

    const Partner<LevelPlayer>& m_player;

    std::vector<PreGameItems> m_pregameItemHintBlocks;  // their icons have yet to fly in
    std::vector<TSpecialBlock> m_afterTutorial;
    std::vector<PurchasedItem> m_paid;           // that this level has taken from the player
    PurchasedItem m_free = PurchasedItem::None;  // the one won with a video
    std::minstd_rand m_uirandom{std::random_device{}()};
};

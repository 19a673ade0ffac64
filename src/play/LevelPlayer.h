// What a level must know of the player, and what it reports back: boosters, pets, the subscription, the profile.
// Without a player a newcomer answers, who owns nothing.
#pragma once

#include <optional>

#include "core/PurchasedItem.h"
#include "core/PuzzleEnums.h"
#include "leveldata/TableRecords.h"

class LevelPlayer {
public:
    virtual ~LevelPlayer() = default;

    virtual int GetItemCount(PurchasedItem item) const { return 0; }
    // Takes boosters out of the inventory before the first move; false when there are too few.
    virtual bool UseItem(PurchasedItem item, int count) { return false; }
    virtual void AddItem(PurchasedItem item, int count) {}
    // An item won on the board, for this level only.
    virtual void AddTemporaryItem(PurchasedItem item) {}
    virtual void ClearTemporaryItems() {}
    // The player may use the item without limit for some time.
    virtual bool IsItemLimitActive(PurchasedItem item) const { return false; }
    // The booster that a subscriber gets with every level.
    virtual std::optional<PurchasedItem> RewardStageItem() const { return std::nullopt; }
    virtual bool SubscribeValidity() const { return false; }

    // The score of a match of this colour, with the bonus of the pet that boosts it.
    virtual int AddPetScore(TBlockColor color, int score) const { return score; }
    // In a challenge: whether a pet still gathers power from pieces of this colour.
    virtual bool NeedCollectPower(TBlockColor color) const { return false; }
    virtual void CollectPowerInGame(TBlockColor color, int power) {}

    // The newest stage whose tutorial the player has been through.
    virtual int StageFTUEFinished() const { return 0; }
    // A signal of how skilled the player is.
    virtual void ChangeHardScore(HardScores signal) {}
    // Moves used in levels that were won.
    virtual void AddTotalStep(int steps) {}
    // How many moves later levels get more or fewer, in the group of players where that is tried.
    virtual void SetTestStepChange(int change) {}
};

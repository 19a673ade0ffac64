// What the player's belongings tell the rooms above, and what they ask them. Handlers are called in the order in which
// they were added.
#pragma once

#include <functional>

#include "engine/base/Event.h"
#include "leveldata/GameRewards.h"
#include "leveldata/PurchasedItem.h"

struct EconomyEvents {
    // Before the balance changes: the daily tasks compare the two.
    static inline engine::Event<int> CoinsAreSpent;
    static inline engine::Event<int> CoinsWereSpent;
    // An item of the player's own, with its count.
    static inline engine::Event<PurchasedItem, int> ItemUsed;
    // Any item, borrowed ones too.
    static inline engine::Event<PurchasedItem, int> ItemSpent;
    // The item that a pet had lent.
    static inline engine::Event<PurchasedItem> PetItemUsed;

    // Seconds by which the player's pets shorten the wait for a heart.
    static inline std::function<int()> HeartIntervalReduction = [] { return 0; };
    // What the present piggy bank holds.
    static inline std::function<GameRewards()> PiggyRewards = [] { return GameRewards(); };
};

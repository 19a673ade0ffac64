// What the player's belongings tell the rooms above. Handlers are called in the order in which
// they were added.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/base/Event.h"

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
};

// What the player's belongings and their windows tell the rooms above. Handlers are called in the order in which they
// were added.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/base/Event.h"

struct EconomyEvents {
    // Before the balance changes: the daily tasks compare the two.
    static inline engine::Event<int> CoinsAreSpent;
    static inline engine::Event<int> CoinsWereSpent;
    // Whatever there was in a present is the player's.
    static inline engine::Event<> RewardsCame;
    // An item of the player's own, with its count.
    static inline engine::Event<PurchasedItem, int> ItemUsed;
    // Any item, borrowed ones too.
    static inline engine::Event<PurchasedItem, int> ItemSpent;
    // The item that a pet had lent.
    static inline engine::Event<PurchasedItem> PetItemUsed;

    // A purchase came to nothing, or the player waits no longer for it: a running level goes on where it was.
    static inline engine::Event<> PurchaseIsOff;
    // The store has ended a purchase without a payment; the number under which the product is sold.
    static inline engine::Event<int> PaymentFailed;
    // The player wants to play that stage of the map; 0 is the newest.
    static inline engine::Event<int> StageWanted;
    // A player without hearts asks friends for some.
    static inline engine::Event<> HeartsWanted;
    // The window of a player without hearts has hidden on the map: offers may follow.
    static inline engine::Event<> HeartsWindowHid;
};

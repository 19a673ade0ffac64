// The kinds of items a player can own. Their numbers are stored and sent, and index the "Items" table.
#pragma once

#include <string_view>

enum class PurchasedItem : int {
    ItemPreGame_PlusStep,
    ItemPreGame_AddEatColor,
    ItemPreGame_PlusTime,
    ItemPreGame_ExtraScore,
    ItemInGame_Resort,
    ItemInGame_Hammer,
    ItemInGame_ChocoStoper,
    ItemInGame_TimeStoper,
    ItemAfterGame_PlusStep,
    ItemAfterGame_PlusBombTime,
    Item_Hearts,
    Item_Challenge,
    ItemPreGame_AddBomb,
    ItemInGame_Exchange,
    ItemInGame_Rainbow,
    ItemPreGame_UnlockLevel,
    ItemAfterGame_PlusBombTimeAndStep,
    Item_PetPosition1,
    Item_PetPosition2,
    Item_GetPet,
    ItemInGame_BuyStep,
    Item_AddOneHeart,
    Item_PetUpdate,
    Item_OpenRiddle,
    Item_Egg,
    ItemAfterGame_PlusStep10,
    ItemAfterGame_PlusStep20,
    ItemPhoneFare,
    ItemDrawChance,
    Item_InfiniteHeart,
    None,  // also the number of kinds
};

constexpr int PurchasedItemCount = static_cast<int>(PurchasedItem::None);

// The member's name, as sprites, logs and analytics use it; empty for a number that is no item.
std::string_view NameOf(PurchasedItem item);

/*
 * Gives block colors, special blocks and purchasable items their names as text. Each enum has a
 * table in which a name's position is the enum's number, and each NameOf overload passes its own
 * table to EnumHelper::NameIn. A new enum member therefore needs its name at the same position
 * here.
 */
#include "core/PuzzleEnums.h"

#include <array>

#include "core/EnumHelper.h"
#include "core/PurchasedItem.h"

namespace {

// By value. to_array lets the compiler tell that one is missing.
constexpr std::array<std::string_view, ToNumber(TBlockColor::MaxCount)> ColorNames = std::to_array<std::string_view>({
    "None",
    "Purple",
    "Green",
    "Blue",
    "Yellow",
    "Red",
    "Cyan",
    "NotInUse",
    "Nut1",
    "Nut2",
    "Jelly",
    "SelfGrowBlock",
    "Stone",
    "BigGrid1",
    "BigGrid2",
    "BigGrid3",
    "WenXiang",
    "TimeBomb",
    "Bomb",
    "LineBomb",
    "XBomb",
    "ColorBomb",
    "Bomb_Bomb",
    "Bomb_LineBomb",
    "Bomb_ColorBomb",
    "Bomb_XBomb",
    "XBomb_LineBomb",
    "XBomb_ColorBomb",
    "XBomb_XBomb",
    "LineBomb_ColorBomb",
    "LineBomb_LineBomb",
    "ColorBomb_ColorBomb",
    "RandomBox",
    "Bee",
    "Honey",
    "Flower",
    "Flower1",
    "Flower2",
    "Flower3",
    "Flower4",
    "Flower5",
    "Flower6",
    "Virus",
    "FissionVirus",
    "SuperVirus",
    "Syrup",
    "ColorBubble",
    "FlyBomb",
    "BoxLayer1",
    "BoxLayer2",
    "BoxLayer3",
    "BoxLayer4",
    "BoxLayer5",
    "Flame",
    "HiddenBlock",
    "InBoxCollect",
    "Grass",
    "PaintBucket",
});

// Reads row by row, from left to right: "Rainbow", first in the second row, has index 6. A wrong
// count doesn't compile, but two swapped names do, and then both values are named wrongly.
constexpr std::array<std::string_view, ToNumber(TSpecialBlock::Max)> SpecialNames = std::to_array<std::string_view>({
    "Normal",  "ColorBubble",  "EatLineDir0",  "EatLineDir1", "XBomb",       "Bomb",
    "Rainbow", "WenXiang",     "TimeBomb",     "RandomBox",   "Bee",         "RandomItemBox",
    "Virus",   "FissionVirus", "SuperVirus",   "Syrup",       "Nut",         "FlyBomb",
    "Key",     "Flame",        "InBoxCollect", "InBoxEmpty",  "PaintBucket",
});

// One longer than PurchasedItemCount, because None has a name too: it is number 30, the last of 31
// entries. Item_Hearts, number 10, finds the eleventh.
constexpr std::array<std::string_view, PurchasedItemCount + 1> ItemNames = std::to_array<std::string_view>({
    "ItemPreGame_PlusStep",
    "ItemPreGame_AddEatColor",
    "ItemPreGame_PlusTime",
    "ItemPreGame_ExtraScore",
    "ItemInGame_Resort",
    "ItemInGame_Hammer",
    "ItemInGame_ChocoStoper",
    "ItemInGame_TimeStoper",
    "ItemAfterGame_PlusStep",
    "ItemAfterGame_PlusBombTime",
    "Item_Hearts",
    "Item_Challenge",
    "ItemPreGame_AddBomb",
    "ItemInGame_Exchange",
    "ItemInGame_Rainbow",
    "ItemPreGame_UnlockLevel",
    "ItemAfterGame_PlusBombTimeAndStep",
    "Item_PetPosition1",
    "Item_PetPosition2",
    "Item_GetPet",
    "ItemInGame_BuyStep",
    "Item_AddOneHeart",
    "Item_PetUpdate",
    "Item_OpenRiddle",
    "Item_Egg",
    "ItemAfterGame_PlusStep10",
    "ItemAfterGame_PlusStep20",
    "ItemPhoneFare",
    "ItemDrawChance",
    "Item_InfiniteHeart",
    "None",
});

}  // namespace

// The names in the table are string literals, which last for the whole run, so a caller may keep
// the view without copying the text.
std::string_view NameOf(TBlockColor color) {
    return EnumHelper::NameIn(ColorNames, color);
}
std::string_view NameOf(TSpecialBlock special) {
    return EnumHelper::NameIn(SpecialNames, special);
}
// Declared in PurchasedItem.h, but defined here beside the other tables.
std::string_view NameOf(PurchasedItem item) {
    return EnumHelper::NameIn(ItemNames, item);
}

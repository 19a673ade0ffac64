/*
 * Picks the measures and pictures of the store by the skin of the running title. Current names
 * only what differs from the defaults in the struct, so a change of a default reaches each skin
 * that doesn't set that field. TabPicture builds the name of a tab's picture.
 */
#include "economy/StoreLayout.h"

#include "core/GameEnviroment.h"

StoreLayout StoreLayout::Current() {
    switch (GameEnviroment::Instance().CurSkin) {
        case SkinName::Dunmarra:
            return {.HasSlidingMark = true};
        case SkinName::Dunmarra2:
            return {.ItemColumns = 3, .ItemStep = {170, 242}, .FirstPack = {-112, 330}, .PackStep = {230, 242}};
        case SkinName::Fernhollow:
            return {.PackButton = "BtnMid1"};
        case SkinName::Ivoryn:
            return {.ItemColumns = 3,
                    .ItemStep = {154, 216},
                    .FirstPack = {-114, 270},
                    .PackStep = {224, 260},
                    .BagStep = 180};
        case SkinName::Marisquo:
            return {.ItemColumns = 3, .ItemStep = {146, 200}, .FirstPack = {-114, 270}, .PackStep = {224, 230}};
        case SkinName::Nimbrel:
            return {.ItemStep = {134, 216}};
        default:
            return {};
    }
}

// Outside Dunmarra2 the tab is an unchecked index and must be 0 to 2. Tab 1 gives
// "store_button_ItemsBright_page" when chosen, else "store_button_Items_page".
std::string StoreLayout::TabPicture(int tab, bool isChosen) {
    if (GameEnviroment::Instance().CurSkin == SkinName::Dunmarra2) return isChosen ? "newshop_btn-1" : "newshop_btn-0";
    constexpr const char* Names[] = {"Packs", "Items", "Coins"};
    return std::string("store_button_") + Names[tab] + (isChosen ? "Bright_page" : "_page");
}

// The store, as every room opens it: State::PopUpStoreUI. The economy answers.
#pragma once

#include <string>

#include "engine/base/Role.h"

enum class StoreTab : int { GIFT, ITEM, COIN, NONE };

class StoreFront : public engine::Role<StoreFront> {
public:
    // Pops the store up on a tab: over the present pop-up, or in its place. Reports name the opener with each purchase.
    virtual void PopUp(StoreTab tab, bool isSubWindow, const std::string& opener) {}
};

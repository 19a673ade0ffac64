// What the player has bought with money, as rooms below the economy ask.
#pragma once

#include "engine/base/Role.h"

class PurchaseFacts : public engine::Role<PurchaseFacts> {
public:
    virtual int Count() const { return 0; }
    virtual float InTotal() const { return 0; }
};

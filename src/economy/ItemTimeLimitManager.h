// Windows of time in which an item may be used without limit. They are kept in the key store only and run on the
// device's UTC clock.
#pragma once

#include "core/BaseManager.h"
#include "core/PurchasedItem.h"
#include "engine/base/DateTime.h"

class ItemTimeLimitManager : public Manager<ItemTimeLimitManager> {
public:
    bool IsItemLimitActive(PurchasedItem item) const;
    // Opens a window of that length, in minutes, to which a running one adds what is left of it.
    void SetItemTimeLimit(PurchasedItem item, engine::TimeSpan length);
};

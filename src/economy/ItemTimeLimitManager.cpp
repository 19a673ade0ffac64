/*
 * Stores the start of an item's window and its length in whole minutes under two keys, and works
 * out the rest when asked. No timer closes a window: the first question after its end deletes both
 * keys.
 */
#include "economy/ItemTimeLimitManager.h"

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/Stored.h"

namespace {

// Of each item.
const std::string Starts = LogOut::KeepsAll("Key_Limit_Start_Time_Long"),
                  Limits = LogOut::KeepsAll("Key_Item_Limit_Time");

std::string StartKey(PurchasedItem item) {
    return Starts + std::string(NameOf(item));
}
std::string LimitKey(PurchasedItem item) {
    return Limits + std::string(NameOf(item));
}

double MinutesSince(PurchasedItem item) {
    return (GlobalVars::TimeUtcNow() - Stored<engine::DateTime>(StartKey(item)).Get()).TotalMinutes();
}

}  // namespace

bool ItemTimeLimitManager::IsItemLimitActive(PurchasedItem item) const {
    if (!DB::HasKey(StartKey(item))) return false;
    if (MinutesSince(item) < DB::GetInt(LimitKey(item))) return true;
    DB::DeleteKey(StartKey(item));
    DB::DeleteKey(LimitKey(item));
    return false;
}

void ItemTimeLimitManager::SetItemTimeLimit(PurchasedItem item, engine::TimeSpan length) {
    int minutes = static_cast<int>(length.TotalMinutes());
    // With 30 minutes of which 10.5 have passed, 60 more make 60 + 30 - 10 = 80, counted from now.
    // Asking also clears a window that has ended.
    if (IsItemLimitActive(item)) minutes += DB::GetInt(LimitKey(item)) - static_cast<int>(MinutesSince(item));
    DB::SetLong(StartKey(item), GlobalVars::TimeUtcNow().Ticks);
    DB::SetInt(LimitKey(item), minutes);
}

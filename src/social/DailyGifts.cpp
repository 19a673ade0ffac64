/*
 * Keeps the day's counts of hearts and gifts on the device and joins them with the player's
 * record. Reading or raising a count goes through Refresh first, so a new day sets both to zero
 * before they are used.
 */
#include "social/DailyGifts.h"

#include <algorithm>

#include "cloud/CloudSyncManager.h"
#include "core/LogOut.h"
#include "core/PlayerDay.h"
#include "profile/LocalUser.h"

namespace {

Stored<engine::DateTime> s_giftDay{LogOut::KeepsForAccount("DailyGiftsDate"), {}, CloudRule::ByOwner("FriendHeartDay")};
Stored<int> s_giftHearts{LogOut::KeepsForAccount("FriendHeart")};
Stored<int> s_giftsSent{LogOut::KeepsForAccount("SendFriendHeart")};

// Another device may have counted more today.
void TakeHearts(CloudGameUser& record) {
    DailyGifts::Refresh();
    // Counts that the record holds for another day are ignored.
    if (record.FriendHeartDay.Get() != s_giftDay.Get()) return;
    // The larger count and not the sum, since both may include the same hearts: 2 here and 3 in
    // the record give 3.
    s_giftHearts = std::max<int>(s_giftHearts, record.FriendHeart);
    s_giftsSent = std::max<int>(s_giftsSent, record.SendFriendHeart);
}

void GiveHearts(CloudGameUser& record) {
    // Merging first keeps a larger count of today in the record from being overwritten by a
    // smaller one.
    TakeHearts(record);
    record.FriendHeart = s_giftHearts;
    record.SendFriendHeart = s_giftsSent;
    record.FriendHeartDay = s_giftDay.Get();
}

}  // namespace

void DailyGifts::Refresh() {
    if (!PlayerDay::Begins(s_giftDay)) return;
    s_giftHearts = s_giftsSent = 0;
    LocalUser::Current.RenewSentiments();
}

bool DailyGifts::CanLike(const std::string& userId) {
    Refresh();
    return LocalUser::Current.CanSentiment(userId);
}

int DailyGifts::Hearts() {
    Refresh();
    return s_giftHearts;
}
int DailyGifts::Gifts() {
    Refresh();
    return s_giftsSent;
}
void DailyGifts::CountHeart() {
    // Hearts() refreshes before the addition, so the first heart of a new day counts as 1.
    s_giftHearts = Hearts() + 1;
}
void DailyGifts::CountGift() {
    s_giftsSent = Gifts() + 1;
}

void DailyGifts::MergeWithCloud() {
    CloudSyncManager::AddCustomerSyncMethod("FriendHeartDay", TakeHearts, GiveHearts);
    // These lists mean nothing without their day, which brings them along.
    constexpr auto Nothing = [](CloudGameUser&) {};
    for (const char* key : {"FriendHeart", "SendFriendHeart"})
        CloudSyncManager::AddCustomerSyncMethod(key, Nothing, Nothing);
}

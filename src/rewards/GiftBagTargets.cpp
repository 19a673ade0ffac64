// For whom a gift pack is meant.
#include <algorithm>

#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "profile/LocalUser.h"
#include "rewards/GiftBagManager.h"

namespace {

// The days have fractions, and the time given must be local, since it is taken from the local
// clock.
double DaysSince(engine::DateTime local) {
    return (GlobalVars::TimeNow() - local).TotalDays();
}

// Whoever has never opened a stage has stood still since the first day.
double DaysWithoutStage() {
    // The time of the last stage is measured against UTC, the registration day against the local
    // clock; mixing them would shift the result by the time zone.
    const engine::DateTime passed = LocalUser::Current.PassStageTime;
    return passed == engine::DateTime{} ? DaysSince(GlobalVars::RegDay)
                                        : (GlobalVars::TimeUtcNow() - passed).TotalDays();
}

// Counts the hearts at hand together with the one-heart items that the player holds, so a stock of
// items also keeps him above a HeartCount limit.
int HeartsInReach() {
    return HeartManager::HeartCount + GameUserItemManager::Instance->GetItemCountByItemType(
                                          PurchasedItem::Item_AddOneHeart, GameUserItemManager::UserItemType::Normal);
}

// The offer runs for so many hours from the first one of its day.
bool IsItsDay(const CloudGiftBag& bag) {
    // Whole days are compared, so a day that has begun counts to its end: a Duration of 24 covers
    // the first day, and 36 covers two.
    const engine::DateTime today = GlobalVars::TimeNow().Date(), first = bag.SpecialDate.Date();
    return !bag.HasSpecialDate() || (today >= first && today < first.AddHours(bag.Duration));
}

}  // namespace

bool GiftBagManager::MatchCondition(const CloudGiftBag& giftBag, bool expectDate) const {
    const LocalUser& user = LocalUser::Current;
    const int stage = user.StageAvailableCount, coins = user.Coins;
    const float paid = PaymentManager::PurchaseInTotal;
    const int purchases = PaymentManager::PurchaseCount;
    // Each entry is true when its condition is off or met. Most are off below 1, but 0 has a
    // meaning of its own in two: a PayCount of 0 wants players who have paid nothing, and a
    // HeartCount of 0 those without hearts; negative numbers turn these off. The stage, gold and
    // pay limits are exclusive, so StageFrom 10 and StageTo 20 fit stages 11 to 19. Week counts
    // from 1, DayOfWeek from 0.
    const bool fits[] = {
        giftBag.RegDay < 1 || DaysSince(GlobalVars::RegDay) >= giftBag.RegDay,
        giftBag.StageFrom < 1 || stage > giftBag.StageFrom,
        giftBag.StageTo < 1 || stage < giftBag.StageTo,
        giftBag.GoldFrom < 1 || coins > giftBag.GoldFrom,
        giftBag.GoldTo < 1 || coins < giftBag.GoldTo,
        giftBag.PayFrom <= 0 || paid > giftBag.PayFrom,
        giftBag.PayTo <= 0 || paid < giftBag.PayTo,
        giftBag.PayCount != 0 || paid == 0,
        giftBag.PayCount < 1 || purchases > giftBag.PayCount,
        giftBag.NoPayDay < 1 || DaysSince(PaymentManager::PurchaseTime) > giftBag.NoPayDay,
        giftBag.NoPaySpace < 1 || stage - PaymentManager::PurchaseStage > giftBag.NoPaySpace,
        giftBag.FailCount < 1 || user.ContinuousFailCount >= giftBag.FailCount,
        giftBag.HeartCount < 0 || HeartsInReach() <= giftBag.HeartCount,
        giftBag.StopDay < 1 || DaysWithoutStage() > giftBag.StopDay,
        giftBag.Week < 1 || GlobalVars::TimeNow().DayOfWeek() == giftBag.Week - 1,
        giftBag.LoginCount < 1 || BaseApplication::TodayLoginCount >= giftBag.LoginCount,
        expectDate || IsItsDay(giftBag),
    };
    // One condition that isn't met rules the pack out.
    return std::ranges::all_of(fits, std::identity());
}

/*
 * Offers the subscription at several moments, books its purchase, hands out its rewards and undoes
 * its effects when it ends. The Push methods go through Offer, which remembers where the player
 * saw it, so that OnSubscribeSuccess can report the origin. A reward is marked as due by
 * SendSubscribeReward, shown through the map's queue, and settled by GetSubscribeReward. Stored
 * fields carry the dates and flags, while the origin and the kind of reward window are plain
 * members.
 */
#include "economy/SubscribeManager.h"

#include "core/EnumHelper.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerDay.h"
#include "core/ServerFlag.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "economy/UISubscribe.h"
#include "economy/UISubscribeReward.h"
#include "engine/base/Log.h"
#include "profile/LocalUser.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr int SubscriptionIndex = static_cast<int>(PayIndex::Subscription1);
constexpr int OfferSlot = 5;
constexpr int RewardMinutes = 20;

}  // namespace

// The names stand in the order of the enum, so a new value needs its name at the same place.
std::string_view NameOf(SubscribeManager::SubscribeFrom from) {
    static constexpr std::array<std::string_view, 6> Names{"Null",
                                                           "confirm_free_login",
                                                           "confirm_free_shop",
                                                           "confirm_free_heart",
                                                           "confirm_free_fail",
                                                           "confirm_free_active"};
    return EnumHelper::NameIn(Names, from);
}

// Hooks the subscription into the side board, the map's visits and the payments. The payment
// callback has to be registered here, since a purchase may be reported before any offer was shown.
SubscribeManager::SubscribeManager() {
    SideBoard::Of("SubscribeBoard") = {
        .IsShown = engine::Free(IsOpen),
        .OnTap = Tied([this] {
            subscribeFrom = SubscribeFrom::confirm_free_active;
            UIWindowManager::Singleton->GetUIWindow<UISubscribe>()->PopUp(false);
            GA::LogEvent("Subscribe:active_emerge");
        }),
    };
    MapVisit::Asks.Add(Tied([this] {
        if (m_isRewardDue && SubscribeValidity())
            MapVisit::Remind(UIWindowManager::Singleton->GetUIWindow<UISubscribeReward>(), OfferSlot);
    }));
    // For one that was paid before the game ended.
    PaymentManager::GetInstance().RegisterDefaultCallBack(SubscriptionIndex, Tied([this] { OnSubscribeSuccess(); }));
}

bool SubscribeManager::IsOpen() {
    return GameEnviroment::Instance().OpenSubscribe && ServerFlag::Instance().GetIntFlag("OpenSubscribe") == 1;
}
bool SubscribeManager::HadSubscribe() const {
    return PaymentManager::GetInstance().IsSubscribe(SubscriptionIndex);
}
// Stricter than HadSubscribe, as time must be left: the -1 of a player without a subscription
// fails here too.
bool SubscribeManager::SubscribeValidity() const {
    return IsOpen() && PaymentManager::GetInstance().SubscribeLeftTime(SubscriptionIndex) > 0;
}
// With a reward taken at 10:00 this holds up to 10:20, but ends earlier if the subscription does.
bool SubscribeManager::IsRewardItem() const {
    return SubscribeValidity() && (GlobalVars::TimeUtcNow() - m_lastReward.Get()).TotalMinutes() <= RewardMinutes;
}

void SubscribeManager::Offer(SubscribeFrom from, const char* event) {
    if (!IsOpen() || HadSubscribe()) return;
    subscribeFrom = from;
    MapPopManager::SetPopWindowInMap(UIWindowManager::Singleton->GetUIWindow<UISubscribe>(), OfferSlot);
    GA::LogEvent(event);
}

void SubscribeManager::PushSubscribeOnLogin() {
    Offer(SubscribeFrom::confirm_free_login, "Subscribe:Login_emerge");
}
void SubscribeManager::PushSubscribeOnStore() {
    Offer(SubscribeFrom::confirm_free_shop, "Subscribe:shop_emerge");
}

// The conditions of Offer are checked here first, so that a day on which nothing can be offered
// isn't used up by the date stored below.
void SubscribeManager::PushWhenNoHeart() {
    const bool isNewDay = PlayerDay::IsLater(GlobalVars::TimeUtcNow().Date(), m_lastNoHeart->Date());
    if (!IsOpen() || HadSubscribe() || !isNewDay) return;
    m_lastNoHeart = GlobalVars::TimeUtcNow();
    Offer(SubscribeFrom::confirm_free_heart, "Subscribe:emptyheart_emerge");
}

void SubscribeManager::PushWhenFail(int stage) {
    if (!IsOpen() || HadSubscribe()) return;
    // Stores this stage and compares it with the one before. Failing stage 12 twice makes the
    // offer the second time; a failure in stage 13 between them starts the count anew. While the
    // offer is closed or already bought, failures aren't noted at all.
    if (std::exchange(StageFailNumber, stage) == stage)
        Offer(SubscribeFrom::confirm_free_fail, "Subscribe:fail_emerge");
}

// Also runs for a payment left over from an earlier session. The origin isn't stored, so unless an
// offer has set it since the start, the event is "Subscribe:Null".
void SubscribeManager::OnSubscribeSuccess() {
    isClickReward = true;
    UIWindowManager::Singleton->GetUIWindow<UISubscribeReward>()->PopUp(false);
    m_isBooked = true;
    GA::LogEvent({"Subscribe:", NameOf(subscribeFrom)});
    // Reads the flag before the next line sets it, or even the first purchase would be reported as
    // a repeated one.
    GA::LogEvent(m_hadFree ? "Subscribe:confirm_again" : "Subscribe:confirm_free");
    m_hadFree = true;
}

// Only marks the reward as due and has the map ask again; nothing is given before
// GetSubscribeReward. The mark is stored, so an untaken reward is still waiting after a restart.
void SubscribeManager::SendSubscribeReward() {
    isClickReward = false;
    m_isRewardDue = true;
    MapVisit::AskAgain();
}

void SubscribeManager::GetSubscribeReward() {
    m_isRewardDue = false;
    // Starts the span that IsRewardItem measures. The free hearts run for the same number of
    // minutes.
    m_lastReward = GlobalVars::TimeUtcNow();
    HeartManager::StartFreeHeart(engine::TimeSpan::FromMinutes(RewardMinutes));
    GameUserItemManager::Instance->AddItem(PurchasedItem::Item_Challenge, 1, "Subscribe");
}

void SubscribeManager::CancelSubscribe() {
    // Only a booked purchase can be cancelled, and the mark is cleared at the end, so repeated
    // reports of the same end do nothing.
    if (!m_isBooked) return;
    engine::Log::Info("CancelSubscribe");
    const PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(SubscriptionIndex);
    const float price = product == nullptr ? 0 : product->Price;
    // Ads return only after a free trial, and only if the player's other purchases don't reach the
    // sum that removes them. With 9.99 in total and a subscription at 4.99, it is 5.00 that is
    // compared. An unknown product counts as 0.
    if (PaymentManager::GetInstance().IsFreeTrial(SubscriptionIndex) &&
        PaymentManager::PurchaseInTotal - price < GameEnviroment::Instance().PurchaseRemoveAds) {
        engine::Log::Info("Ads are shown again");
        GlobalVars::Ads().SetHasBuyRemoveAds(false);
        LocalUser::Current.RemoveADS = 0;
        GA::LogEvent("Subscribe:cancel_subscribe_free");
    }
    GA::LogEvent("Subscribe:cancel_subscribe");
    m_isBooked = false;
}

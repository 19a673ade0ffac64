// The subscriptions among the products.
#include "economy/IAPManager.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "profile/LocalUser.h"

using engine::Log::Info;

bool PaymentManager::IsSubscribe(int payIndex) {
    const PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(payIndex);
    return product != nullptr && m_payImplement->CheckSubscribe(product->ProductId);
}

// Answers -1 for an unknown product as well as for one without a subscription. IsSubscribe has
// already ruled out null, which is why the second lookup is used unchecked.
int64_t PaymentManager::SubscribeLeftTime(int payIndex) {
    if (!IsSubscribe(payIndex)) return -1;
    return IAPManager::SecondsLeft(PaymentCatalogue::GetInstance().GetPaymentSubItem(payIndex)->ProductId);
}

bool PaymentManager::IsFreeTrial(int payIndex) {
    const PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(payIndex);
    return product != nullptr && m_payImplement->IsFreeTrial(product->ProductId);
}

void PaymentManager::Restore(engine::Call callback) {
    // The same slot that RegisterSubscriptionCallBack fills with its first callback, so the later
    // of the two calls wins.
    m_subscriptionCallback = std::move(callback);
    StartWait("Wait to Restore!");
    m_payImplement->RestorePurchases();
}

void PaymentManager::OnRestore(const std::string& productId, const std::string&, const std::string& transactionId) {
    Info("payment productID:" + productId);
    EndWait();
    // Emptied before it runs: a second restored product doesn't call it again, and a callback set
    // meanwhile isn't wiped out.
    const engine::Call restored = std::exchange(m_subscriptionCallback, {});
    // If the callback fails, the transaction is left uncompleted. Without a callback it is
    // completed at once.
    if (restored && !engine::Guard("restored subscription", restored)) return;
    Complete(transactionId);
}

void PaymentManager::RegisterSubscriptionCallBack(engine::Call begun, engine::Call ended) {
    Info("RegisterSubscriptionCallBack");
    m_subscriptionCallback = std::move(begun);
    m_subscriptionCancelCallback = std::move(ended);
}

// A cancelled subscription has a date of its end; one that runs on has none, or an old one.
bool PaymentManager::OnUpdateSubscriptionDate(engine::DateTime expires, engine::DateTime cancelled) {
    constexpr int NeverBefore = 2016;
    Info("OnUpdateSubscriptionDate + ex=" + expires.ToIso() + " cancel = " + cancelled.ToIso());
    EndWait();
    const bool isVip = LocalUser::Current.GetVipDays() >= 0;
    // Over means a cancellation dated 2017 or later, or an end that has passed while the player
    // still counts as VIP. Zero VIP days still count, only a negative number doesn't.
    const bool isOver = cancelled.Year() > NeverBefore || (expires < engine::Time::Now() && isVip);
    // A running subscription of a player who is VIP already changes nothing, so neither callback
    // is called and the answer is false.
    if (!isOver && isVip) return false;
    (isOver ? m_subscriptionCancelCallback : m_subscriptionCallback)();
    return true;
}

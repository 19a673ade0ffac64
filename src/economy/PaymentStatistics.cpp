// What the outside services hear of a purchase.
#include <cmath>

#include "core/Analytics.h"
#include "core/Attribution.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "core/TitleTraits.h"
#include "economy/PaymentManager.h"
#include "engine/services/Json.h"

namespace {

// Both counts go through LogOut::Keeps, and they are separate: the first rises with every payment
// that reaches PaymentSuccessStatistics, the second only where the title tracks spending.
const std::string CountKey = LogOut::Keeps("PaymentCount"), TimesKey = LogOut::Keeps("USER_PAY_TIMES");

// Builds the purchase event from the product and its parent item, then adds receipt and signature
// if they can be read. The event is sent either way.
void CountBusiness(const PaymentSubItem& product, const std::string& source, const std::string& receipt) {
    const PaymentItem& item = *product.PayItem;
    // The amount is in hundredths, rounded rather than cut, so 4.99 becomes 499 even if the float
    // product falls just short of it.
    EventAnalytics::Purchase purchase{.Currency = GameEnviroment::Instance().Currency,
                                      .Amount = static_cast<int>(std::lround(product.Price * 100)),
                                      .ItemType = item.CoinPackage ? "CoinPack" : "GiftBag",
                                      .ItemId = item.ItemName,
                                      .CartType = source};
    // A receipt that can't be read costs no more than itself.
    if (!receipt.empty())
        engine::Guard("receipt of a purchase", [&] {
            // The receipt is JSON whose "Payload" is itself a text of JSON, so it takes two passes
            // to reach the inner members.
            const engine::Json payload =
                engine::ParseJson(engine::GetMember<std::string>(engine::ParseJson(receipt), "Payload"));
            purchase.Receipt = engine::GetMember<std::string>(payload, "json");
            purchase.Signature = engine::GetMember<std::string>(payload, "signature");
        });
    GA::LogPurchase(purchase);
}

// One title wants to know who pays often, and who pays much.
void CountPayer(float price, float inTotal) {
    Attribution::TrackRevenue("Purchase", price);
    if (const std::string first = "FirstPurchase"; DB::GetInt(first) == 0) {
        Attribution::Track(first);
        DB::SetInt(first, 1);
    }
    // The number of payments before this one, as it is raised only afterwards: 2 means that this
    // is the third, 4 the fifth.
    const int times = DB::GetInt(TimesKey);
    if (times == 2) Attribution::Track("ThirdPurchase");
    if (times == 4) Attribution::Track("FifthPurchase");
    DB::SetInt(TimesKey, times + 1);
    // Runs from the highest level down and stops at the first one reached, so a total of 600 sends
    // "Spent500" and not "Spent100" as well. Ascending order would report 100 for everybody above
    // it.
    for (const int level : {1000, 500, 100})
        if (inTotal >= static_cast<float>(level)) return Attribution::Track("Spent" + std::to_string(level));
}

}  // namespace

// Needs the paid product to be still the current one, as the pointer is used unchecked.
// PurchaseCount must already include this payment, or the first one would not be seen as 1.
void PaymentManager::PaymentSuccessStatistics(const std::string& receipt) {
    const PaymentSubItem& product = *GetCurrentPaymentSubItem();
    const PaymentItem& item = *product.PayItem;
    DB::SetInt(CountKey, DB::GetInt(CountKey) + 1);
    if (!item.isSubscription) CountBusiness(product, m_source, receipt);
    if (PurchaseCount == 1) {
        GA::LogEvent({"FirstPay:", m_source});
        GA::LogEvent("FirstPayment");
    }
    GA::LogEvent("fb_mobile_purchase", product.Price);
    // The same item may have another price under the paying method in use; that one is reported,
    // and the product's own price only where there is none.
    const PaymentSubItem* own = item.SubItems.TryGet(PaymentCatalogue::GetInstance().PayingMethod());
    Attribution::TrackRevenue(item.ItemName, own == nullptr ? product.Price : own->Price);
    if (TitleTraits::Current().TracksSpending) CountPayer(product.Price, PurchaseInTotal);
}

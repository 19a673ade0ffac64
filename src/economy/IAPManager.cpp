/*
 * Stands between the platform's purchase service and PaymentManager. Offers are gathered first,
 * InitPayment hands them over together with the callbacks, and the service's answers go on to
 * PaymentManager. What the receipts tell of subscriptions is written to the key store, where
 * CheckSubscribe, SecondsLeft and IsFreeTrial read it without asking the service. Purchases and
 * restores are turned away until OnInitialized has run.
 */
#include "economy/IAPManager.h"

#include <algorithm>
#include <array>

#include "core/DB.h"
#include "core/EnumHelper.h"
#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "engine/services/Device.h"
#include "engine/services/Json.h"

namespace {

using engine::Log::Info;

// Of each subscription, behind the key its product id.
const std::string RunsKey = LogOut::KeepsAll("Subscription_"), LeftTimeKey = LogOut::KeepsAll("SubscriptionLeftTime_"),
                  TrialKey = LogOut::KeepsAll("SubscriptionFreeTrial_");

// Products() returns a list that lives only as long as this call, so the product found is copied
// out of it.
std::optional<StoreProduct> FindProduct(const std::string& id) {
    const std::vector<StoreProduct> products = PurchaseService::Current().Products();
    const auto found = std::ranges::find(products, id, &StoreProduct::Id);
    return found == products.end() ? std::nullopt : std::optional(*found);
}

// A text member of a JSON text, such as the receipts hold inside one another.
std::string TextIn(const std::string& json, const char* member) {
    // An empty member counts as a missing one, so the callers never go on with an empty text.
    const std::string text = engine::GetMember<std::string>(engine::ParseJson(json), member);
    if (text.empty()) throw engine::Error(std::string("The product receipt has no ") + member);
    return text;
}

// Whether a subscription's receipt tells how long it runs. Throws, with what is missing, where it can't be read.
bool HasDetails(const std::string& receipt) {
    // Both members are needed whatever the store is, although the payload is opened for Google
    // Play only.
    const std::string store = TextIn(receipt, "Store"), payload = TextIn(receipt, "Payload");
    constexpr std::array<std::string_view, 3> Always{"AppleAppStore", "AmazonApps", "MacAppStore"};
    if (std::ranges::find(Always, store) != Always.end()) return true;
    if (store != "GooglePlay") return false;
    // The details lie three texts deep: the payload is JSON whose "json" is a text of JSON, whose
    // "developerPayload" is one again. Each has to be parsed by itself.
    const engine::Json details = engine::ParseJson(TextIn(TextIn(payload, "json"), "developerPayload"));
    // Only the presence of the two members counts; a value of false is as good as true.
    return details.contains("is_free_trial") && details.contains("has_introductory_price_trial");
}

}  // namespace

std::string_view NameOf(PurchaseService::InitFailure reason) {
    return EnumHelper::NameIn(
        std::array<std::string_view, 3>{"PurchasingUnavailable", "NoProductsAvailable", "AppNotKnown"}, reason);
}
std::string_view NameOf(PurchaseService::Failure reason) {
    return EnumHelper::NameIn(std::array<std::string_view, 3>{"UserCancelled", "PaymentDeclined", "Unknown"}, reason);
}

IAPManager::IAPManager(PurchaseMethod method) {
    // Done in the constructor, so the catalogue knows the method before a product can be added
    // here.
    PaymentCatalogue::GetInstance().SetPayingMethod(method);
}

bool IAPManager::IsShowWaitUI() {
    return engine::Device::CurrentPlatform() != engine::Device::Platform::Android;
}

void IAPManager::InitPayment() {
    PurchaseService::Current().Initialize(
        builder, {.Initialized = Tied([this] { OnInitialized(); }),
                  .InitializeFailed = Tied([](PurchaseService::InitFailure reason) {
                      Info("Init failed, reason = " + std::string(NameOf(reason)));
                      // Of the failures only this one reaches PaymentManager; the others end in
                      // the log.
                      if (reason == PurchaseService::InitFailure::PurchasingUnavailable)
                          PaymentManager::GetInstance().OnPurchasingUnavailable();
                  }),
                  .Purchased = Tied([this](const StoreProduct& product) { OnPurchased(product); }),
                  .PurchaseFailed = Tied([this](const StoreProduct& product, PurchaseService::Failure reason) {
                      OnPurchaseFailed(product, reason);
                  })});
}

void IAPManager::OnInitialized() {
    // Set before PaymentManager hears of the success, so that a purchase begun from within
    // OnInitSucceed isn't refused.
    m_isInitialized = true;
    PaymentManager& payments = PaymentManager::GetInstance();
    payments.InitPaymentSDKResult = true;
    payments.OnInitSucceed();
    Info("Init succeed with " + std::to_string(PurchaseService::Current().Products().size()) + " products");
    ReadSubscriptions();
}

// What runs is known from the receipts alone: one that has gone ends its subscription.
void IAPManager::ReadSubscriptions() {
    // Kept in a member, because OnPurchased needs the prices again for a subscription that is
    // bought later.
    introductory_info_dict = PurchaseService::Current().IntroductoryPrices();
    for (const StoreProduct& product : PurchaseService::Current().Products()) {
        // A product that isn't available is passed over before the deletion, so what was stored of
        // its subscription stays.
        if (!product.IsAvailable) continue;
        Info(product.Title + " - " + product.Description + " - " + product.Currency + " - " +
             std::to_string(product.Price) + " - " + product.PriceText + " - " + product.TransactionId);
        // Deleted before the receipt is looked at: an empty or unreadable one then leaves no
        // subscription behind. The trial's entry isn't among the two and keeps its last value.
        for (const std::string& key : {RunsKey, LeftTimeKey}) DB::DeleteKey(key + product.Id);
        if (product.Receipt.empty() || !product.IsSubscription) continue;
        // Each receipt has a guard of its own, since TextIn throws where a member is empty.
        engine::Guard("receipt of " + product.Id, [&] {
            if (HasDetails(product.Receipt))
                StoreSubscription(product);
            else
                Info("The receipt of " + product.Id + " doesn't tell of a subscription");
        });
    }
}

void IAPManager::StoreSubscription(const StoreProduct& product) const {
    // Read before the first write, so that a throw here leaves the stored entries as they were.
    const SubscriptionDetails details =
        PurchaseService::Current().ReadSubscription(product, introductory_info_dict.GetOr(product.StoreSpecificId));
    const auto seconds = static_cast<int64_t>(details.RemainingTime.TotalSeconds());
    DB::SetInt(RunsKey + product.Id, 1);
    DB::SetLong(LeftTimeKey + product.Id, seconds);
    DB::SetInt(TrialKey + product.Id, static_cast<int>(details.FreeTrial));
    Info(product.Id + " runs for " + std::to_string(seconds) + " seconds");
}

// The method and the SDK's pay type go unused, as there is one service to buy through. The call
// returns at once; the outcome comes later through OnPurchased or OnPurchaseFailed.
void IAPManager::Purchase(const std::string& productId, PurchaseMethod, const std::string&) {
    // Whoever waits for the purchase must hear that it comes to nothing.
    const auto refuse = [&productId](const char* reason) {
        Info(reason);
        PaymentManager::GetInstance().OnPurchaseFailed(productId, "");
    };
    if (!m_isInitialized) return refuse("BuyProductID FAIL. Not initialized.");
    const std::optional<StoreProduct> product = FindProduct(productId);
    if (!product || !product->IsAvailable)
        return refuse(
            "BuyProductID: FAIL. Not purchasing product, either is not found or is not available for purchase");
    Info("Purchasing product asychronously: '" + productId + "'");
    // Takes back the mark of an earlier restore, or a subscription bought now would be reported as
    // a restored one.
    m_isRestore = false;
    PurchaseService::Current().Purchase(productId, GameEnviroment::Instance().StorePayload);
}

void IAPManager::OnPurchased(const StoreProduct& product) {
    // Here the id decides, not IsSubscription: "game.vip.week" is a subscription, "game.coins" is
    // not.
    const bool isSubscription = product.Id.find(".vip") != std::string::npos;
    // Stored before PaymentManager is told, so that CheckSubscribe already answers yes when it is
    // asked from there.
    if (isSubscription) engine::Guard("subscription " + product.Id, [&] { StoreSubscription(product); });
    PaymentManager& payments = PaymentManager::GetInstance();
    // The exchange uses up the mark, and only a subscription gets as far as it. After a restore, a
    // pack of coins goes to OnPurchased and leaves the mark for the subscription that follows.
    if (isSubscription && std::exchange(m_isRestore, false))
        payments.OnRestore(product.Id, product.Receipt, product.TransactionId);
    else
        payments.OnPurchased(product.Id, product.Receipt, product.TransactionId);
}

void IAPManager::OnPurchaseFailed(const StoreProduct& product, PurchaseService::Failure reason) {
    Info("Purchase failed " + std::string(NameOf(reason)));
    if (reason == PurchaseService::Failure::UserCancelled)
        PaymentManager::GetInstance().OnPurchaseCanceled(product.Id);
    else
        PaymentManager::GetInstance().OnPurchaseFailed(product.Id, "");
}

void IAPManager::Complete(const std::string& transactionId) {
    PurchaseService::Current().Complete(transactionId);
}

bool IAPManager::CheckSubscribe(const std::string& productId) {
    return DB::GetInt(RunsKey + productId) > 0;
}
engine::TimeSpan IAPManager::GetSubcribeLeftTime(const std::string& productId) {
    return engine::TimeSpan(SecondsLeft(productId) * engine::TimeSpan::PerSecond);
}
// The number is the one from the last reading of the receipt; it doesn't count down between two
// readings.
int64_t IAPManager::SecondsLeft(const std::string& productId) {
    return Stored<int64_t>(LeftTimeKey + productId);
}
// Without an entry the answer is no, and so it is for a stored value other than Yes.
bool IAPManager::IsFreeTrial(const std::string& productId) {
    return DB::GetInt(TrialKey + productId, static_cast<int>(SubscriptionDetails::Trial::No)) ==
           static_cast<int>(SubscriptionDetails::Trial::Yes);
}

// Empty for an id that the service doesn't list, which includes the time before it has products.
std::string IAPManager::GetProductPrice(const std::string& productId) {
    const std::optional<StoreProduct> product = FindProduct(productId);
    return product ? product->PriceText : "";
}

void IAPManager::RestorePurchases() {
    if (!m_isInitialized) return Info("RestorePurchases FAIL. Not initialized.");
    if (!PurchaseService::Current().CanRestore()) {
        constexpr const char* Platforms[] = {"Linux", "Android", "Apple"};
        // The enum's number picks the name, so the order of the list has to match that of
        // Platform.
        return Info(std::string("RestorePurchases FAIL. Not supported on this platform. Current = ") +
                    Platforms[static_cast<int>(engine::Device::CurrentPlatform())]);
    }
    Info("RestorePurchases started ...");
    PurchaseService::Current().RestoreTransactions(Tied([this](bool restores) {
        // LocalStore gives this answer before it reports its sales, so OnPurchased finds the mark
        // already set.
        m_isRestore = restores;
        Info(std::string("RestorePurchases continuing: ") + (restores ? "True" : "False") +
             ". If no further messages, no purchases available to restore.");
    }));
}

// Nothing is stored here: both dates go straight to PaymentManager. The callback captures nothing
// and so doesn't depend on this object.
void IAPManager::RenewSubscriptions() {
    PurchaseService::Current().RefreshReceipt([](engine::DateTime expires, engine::DateTime cancelled) {
        PaymentManager::GetInstance().OnUpdateSubscriptionDate(expires, cancelled);
    });
}

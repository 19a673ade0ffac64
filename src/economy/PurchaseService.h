// The platform's service for purchases with money, as the store adapters use it. Whoever knows one takes the role;
// alone it is a platform on which nothing can be bought. It answers on the main thread, through the reports that it was
// given at its start.
#pragma once

#include <string>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/Life.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Role.h"

struct StoreProduct {
    std::string Id;
    std::string StoreSpecificId;
    bool IsSubscription = false;
    bool IsAvailable = true;
    std::string Title, Description, Currency, PriceText;
    float Price = 0;
    // Of its last purchase; empty where there is none. The receipt is a secret between player and store.
    std::string TransactionId, Receipt;
};

struct SubscriptionDetails {
    enum class Trial : int { Yes, No, NotSupported };

    engine::TimeSpan RemainingTime;
    Trial FreeTrial = Trial::No;
};

class PurchaseService : public engine::Role<PurchaseService> {
public:
    struct Offer {
        std::string ProductId;
        bool IsSubscription = false;
    };
    enum class InitFailure : int { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };
    enum class Failure : int { UserCancelled, PaymentDeclined, Unknown };
    struct Reports {
        engine::Callback<void()> Initialized;
        engine::Callback<void(InitFailure)> InitializeFailed;
        // Paid. It is reported again after each start, until it was completed.
        engine::Callback<void(const StoreProduct&)> Purchased;
        engine::Callback<void(const StoreProduct&, Failure)> PurchaseFailed;
    };

    virtual void Initialize(const std::vector<Offer>&, Reports reports) {
        reports.InitializeFailed(InitFailure::PurchasingUnavailable);
    }
    // What the store sells of it; empty before it has been initialized.
    virtual std::vector<StoreProduct> Products() const { return {}; }
    virtual void Purchase(const std::string& /*productId*/, const std::string& /*developerPayload*/) {}
    // The goods have been delivered.
    virtual void Complete(const std::string& /*transactionId*/) {}

    virtual SubscriptionDetails ReadSubscription(const StoreProduct&, const std::string& /*introductoryPrice*/) const {
        return {};
    }
    // By the stores' own ids, as JSON texts.
    virtual engine::OrderedMap<std::string, std::string> IntroductoryPrices() const { return {}; }
    // Where it can, it reports earlier purchases again, after it has answered whether there are any.
    virtual bool CanRestore() const { return false; }
    virtual void RestoreTransactions(engine::Callback<void(bool)>) {}
    // Answers when the subscription of the new receipt ends, and when it was cancelled.
    virtual void RefreshReceipt(engine::Callback<void(engine::DateTime expires, engine::DateTime cancelled)>) {}

    // The account of a store that knows its games by keys.
    virtual void SetAccount(const std::string& /*applicationKey*/, const std::string& /*hashKey*/,
                            bool /*isProduction*/) {}
};

std::string_view NameOf(PurchaseService::InitFailure reason);
std::string_view NameOf(PurchaseService::Failure reason);

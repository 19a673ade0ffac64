// Sells through the platform's service for purchases.
#pragma once

#include "economy/PayImplement.h"
#include "economy/PurchaseService.h"

// A derived store passes its own method to the protected constructor and may replace how
// subscriptions are read and purchases passed on. The start and the failures are handled here for
// all of them.
class IAPManager : public PayImplement, public engine::Living {
public:
    IAPManager() : IAPManager(PurchaseMethod::Platform_IAP) {}

    bool IsShowWaitUI() override;
    void InitPayment() override;
    void Purchase(const std::string& productId, PurchaseMethod payType, const std::string& sdkPayType) override;
    // Only noted here; InitPayment hands over the whole list. An id added twice is offered twice.
    void AddProduct(const std::string& productId) override { builder.push_back({productId, false}); }
    void AddSubscribe(const std::string& productId) override { builder.push_back({productId, true}); }
    bool CheckSubscribe(const std::string& productId) override;
    engine::TimeSpan GetSubcribeLeftTime(const std::string& productId) override;
    bool IsFreeTrial(const std::string& productId) override;
    std::string GetProductPrice(const std::string& productId) override;
    void RestorePurchases() override;
    void RenewSubscriptions() override;
    // A constant that doesn't follow m_isInitialized, which is what Purchase and RestorePurchases
    // go by.
    PayImplementState GetInitState() override { return PayImplementState::InitSuccess; }
    void Complete(const std::string& transactionId) override;

    // Until the end of a subscription, as its receipt has told.
    static int64_t SecondsLeft(const std::string& productId);

protected:
    explicit IAPManager(PurchaseMethod method);

    // OnInitialized calls it last, when PaymentManager has heard of the success.
    virtual void ReadSubscriptions();
    virtual void OnPurchased(const StoreProduct& product);

private:
    void OnInitialized();
    void OnPurchaseFailed(const StoreProduct& product, PurchaseService::Failure reason);
    void StoreSubscription(const StoreProduct& product) const;

    std::vector<PurchaseService::Offer> builder;
    // The key is the StoreSpecificId, not the product id.
    engine::OrderedMap<std::string, std::string> introductory_info_dict;
    bool m_isInitialized = false;
    bool m_isRestore = false;  // the next subscription that is reported was bought before
};

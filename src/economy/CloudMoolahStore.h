// A store that the platform's service for purchases reaches by the keys of an account.
#pragma once

#include "economy/IAPManager.h"

class CloudMoolahStore : public IAPManager {
public:
    CloudMoolahStore() : IAPManager(PurchaseMethod::CloudMoolahStore) {}

    bool IsShowWaitUI() override { return false; }
    void InitPayment() override;
    // This store sells no subscriptions.
    void AddSubscribe(const std::string&) override {}
    bool CheckSubscribe(const std::string&) override { return true; }
    engine::TimeSpan GetSubcribeLeftTime(const std::string& productId) override;
    bool IsFreeTrial(const std::string& productId) override;
    void RestorePurchases() override {}
    void RenewSubscriptions() override {}

protected:
    void ReadSubscriptions() override {}
    void OnPurchased(const StoreProduct& product) override;
};

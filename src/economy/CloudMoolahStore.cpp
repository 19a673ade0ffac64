#include "economy/CloudMoolahStore.h"

#include "core/GameEnviroment.h"
#include "economy/PaymentManager.h"

void CloudMoolahStore::InitPayment() {
    const GameEnviroment& build = GameEnviroment::Instance();
    PurchaseService::Current().SetAccount(build.CloudMoolahAppKey, build.CloudMoolahHashKey, /*isProduction=*/true);
    AddProduct("100.gold.coins");
    IAPManager::InitPayment();
}

engine::TimeSpan CloudMoolahStore::GetSubcribeLeftTime(const std::string&) {
    throw engine::Error("this store has no subscriptions");
}
bool CloudMoolahStore::IsFreeTrial(const std::string&) {
    throw engine::Error("this store has no subscriptions");
}

void CloudMoolahStore::OnPurchased(const StoreProduct& product) {
    PaymentManager::GetInstance().OnPurchased(product.Id, product.Receipt, product.TransactionId);
}

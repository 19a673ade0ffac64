// A store that takes real money. The payment service registers its products, starts it and buys through it; the store
// answers with PaymentManager's On… operations, on the main thread.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

// The channel that a product is sold through.
enum class PurchaseMethod : int {
    None,  // as an argument: the payment service's own
    WP_AE,
    Billing_Plugin,
    Tundrel_SDK,
    Omrie_SDK,
    WP_MG,
    Platform_IAP,
    Sorbel_SDK_SMS,
    Sorbel_SDK_AliPay,
    Sorbel_SDK_Wechat,
    GesselSDK_Third,
    GesselSDK_Sms,
    CloudMoolahStore,
    Pontar_SDK,
};
std::string_view NameOf(PurchaseMethod method);

enum class PayImplementState : int { None, Initing, InitSuccess, InitFailue };

// Alone it is a store that never gets ready.
class PayImplement {
public:
    virtual ~PayImplement() = default;

    // Whether a box covers the screen while a purchase runs.
    virtual bool IsShowWaitUI() { return false; }
    virtual void InitPayment() {}
    virtual void Purchase(const std::string& productId, PurchaseMethod payType, const std::string& sdkPayType) {}
    // Before InitPayment.
    virtual void AddProduct(const std::string& productId) {}
    virtual void AddSubscribe(const std::string& productId) {}
    virtual bool CheckSubscribe(const std::string& productId) { return false; }
    virtual engine::TimeSpan GetSubcribeLeftTime(const std::string& productId) { return {}; }
    virtual bool IsFreeTrial(const std::string& productId) { return false; }
    // As the store writes it; empty where it has none.
    virtual std::string GetProductPrice(const std::string& productId) { return {}; }
    virtual void RestorePurchases() {}
    virtual void RenewSubscriptions() {}
    virtual PayImplementState GetInitState() { return PayImplementState::None; }
    // The goods of that transaction are granted and stored. Until then the store reports it again after each start.
    virtual void Complete(const std::string& transactionId) {}
};

// The store of a channel; one that never gets ready where the game has none for it.
std::unique_ptr<PayImplement> MakeStore(PurchaseMethod method);

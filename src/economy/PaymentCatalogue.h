// What the game sells for real money, under numbers of its own; each store may have a product of its own for one.
//
//     const PaymentSubItem* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(19);
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "economy/PayImplement.h"
#include "engine/base/OrderedMap.h"

// The numbers by which products are asked for.
enum class PayIndex : int {
    Pay_StarterPack,
    Pay_Coin100,
    Pay_Coin600,
    Pay_Coin1300,
    Pay_Coin2900,
    Pay_Coin6000,
    Pay_Coin16000,
    Pay_Pack3,
    Pay_Pack4,
    Pay_Pack5,
    Pay_Pack6,
    Pay_Pack7,
    Pay_Pack8,
    Pay_Pack9,
    Pay_Pack10,
    Pay_Pack11,
    Pay_Pack12,
    Pay_Pack13,
    Pay_Pack14,
    Pay_Piggy1,
    Pay_Piggy2,
    Pay_Piggy3,
    Subscription1,
    Store_PayPack1,
    ADS_Remove,
};

struct PaymentItem;

// One product of a store.
struct PaymentSubItem {
    std::string ProductId;
    std::string PriceStr;  // as shown
    float Price = 0;       // in US dollars
    PurchaseMethod PayType = PurchaseMethod::None;
    int GiveCoins = 0;
    int BaseCoins = 0;         // of these, without a bonus
    int AddMaxHeartCount = 0;  // the number of hearts that the purchase raises the player to; 0 for none
    PaymentItem* PayItem = nullptr;
    int Order = 0;  // among offers
    std::string SdkPayType;
};

// What the game sells under one number, through one store or several.
struct PaymentItem {
    int PayIndex = 0;
    std::string ItemName;
    engine::OrderedMap<PurchaseMethod, PaymentSubItem> SubItems;
    bool CoinPackage = false;  // the store window offers it
    bool isSubscription = false;

    // Throws where the method has a product already.
    PaymentSubItem& AddPaymentSubItem(const std::string& productId, const std::string& priceStr, float price,
                                      PurchaseMethod method, int coins);
    // The product of this build's store; throws where there is none.
    PaymentSubItem& GetDefaultSubItem();
    int GetMinSubOrder() const;
    PaymentSubItem* GetMinOrderSubItem();
};

class PaymentCatalogue {
public:
    static PaymentCatalogue& GetInstance();

    using Items = std::vector<std::unique_ptr<PaymentItem>>;
    const Items& PaymentItems() const { return m_items; }

    // This build's store. Wherever a method is asked for, None stands for it.
    PurchaseMethod PayingMethod() const { return m_payingMethod; }
    PurchaseMethod MethodOr(PurchaseMethod method) const {
        return method == PurchaseMethod::None ? m_payingMethod : method;
    }
    void SetPayingMethod(PurchaseMethod method);

    // Adds a product, and the entry of its number where there is none yet. The method None is this build's own.
    PaymentItem& AddPaymentItem(int payIndex, const std::string& itemName, const std::string& productId,
                                const std::string& priceStr, float price, int coins, PurchaseMethod method);
    // An entry without products; throws where the number is taken.
    PaymentItem& AddPaymentItem(int payIndex, const std::string& itemName, bool showInStore);
    PaymentItem* GetPaymentItemByIndex(int payIndex);
    PaymentItem* GetPaymentItemByName(const std::string& name);
    PaymentSubItem* GetPaymentSubItem(int payIndex, PurchaseMethod method = PurchaseMethod::None);
    PaymentSubItem* GetPaymentItemProductID(const std::string& productId);
    std::vector<PaymentSubItem*> GetShopStoreCoinsPackage(PurchaseMethod method = PurchaseMethod::None);
    int GetShopStoreCoinsPackageCount() const;
    // The largest gain over ten coins a dollar.
    int GetMaxGiveGold(PurchaseMethod method);
    // The first offer of those numbers.
    PaymentItem* GetMinOrderItem(const std::vector<int>& payIndices);
    // Keeps the products that the map names, and takes their order from it.
    void RefreshAvailableProducts(const engine::OrderedMap<std::string, int>& orders);
    void ClearCatalogue();

private:
    PurchaseMethod m_payingMethod = PurchaseMethod::None;
    Items m_items;
};

// The wallet and the shop's catalogue: the coins that the player has, the products sold for real money, and the store
// they are sold through.
//
//     PaymentManager::GetInstance().BuyItem(19, "Piggy", Tied([this] { OpenPiggyBank(); }));
//
// The store reports a purchase when it is paid, which may be after the next start of the game. So the goods are granted
// by the callback where it is still there, and by the product's default one where not. What was granted is stored
// together with the transaction, and only then the store hears that it is complete: nothing is granted twice or lost.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/LogOut.h"
#include "core/Stored.h"
#include "economy/PayImplement.h"
#include "economy/ResourceTally.h"
#include "engine/base/DateTime.h"
#include "engine/base/Life.h"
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

class PaymentManager {
public:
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

    static PaymentManager& GetInstance();

    // Purchases so far.
    static inline Stored<float> PurchaseInTotal{LogOut::Keeps("PurchaseInTotal")};  // US dollars
    static inline Stored<int> PurchaseCount{LogOut::Keeps("PurchaseCount")};
    static inline Stored<engine::DateTime> PurchaseTime{LogOut::Keeps("PurchaseTime")};  // of the last, local
    static inline Stored<int> PurchaseStage{LogOut::Keeps("PurchaseStage")};  // the highest open stage at the last

    // Opens the store with the catalogue's products.
    void Init(std::unique_ptr<PayImplement> store);
    PayImplement& CurremtPayImplement() { return *m_payImplement; }
    bool InitPaymentSDKResult = false;  // the store is ready; it says so itself
    // The store is ready: takes the prices as it writes them.
    void OnInitSucceed();
    // Nothing can be bought for money on this device.
    void OnPurchasingUnavailable() { m_isPurchasingUnavailable = true; }
    // Whether to offer what only money can buy.
    bool CanPay() const;
    PurchaseMethod PayingMethod() const { return m_payingMethod; }
    void SetPayingMethod(PurchaseMethod method);

    // The balance, which the profile holds.
    int Coins() const;
    void AddCoins(int count, const std::string& source, bool playSound = false);
    // False, and nothing happens, where there are too few.
    bool ConsumeCoins(int count, const std::string& source);
    void SubmitDataToAnalytics();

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

    // Each buys the product of a number for money, and tells the player where that can't be done. The callback grants
    // the goods; a coin pack without one grants its coins.
    void BuyCoins(int payIndex, const std::string& source, PurchaseMethod method = PurchaseMethod::None,
                  engine::Call callback = {});
    void BuyItem(int payIndex, const std::string& source, engine::Call callback,
                 PurchaseMethod method = PurchaseMethod::None);
    void BuyGiftBag(int payIndex, const std::string& source, engine::Call callback,
                    PurchaseMethod method = PurchaseMethod::None) {
        BuyItem(payIndex, source, std::move(callback), method);
    }
    void BuySubscribe(int payIndex, const std::string& source, engine::Call callback,
                      PurchaseMethod method = PurchaseMethod::None);
    // Without these messages. Throws where there is no such number.
    void Pay(int payIndex, const std::string& source, engine::Call callback,
             PurchaseMethod method = PurchaseMethod::None);
    // Grants the product of that number to a player who has paid for it in an earlier run.
    void RegisterDefaultCallBack(int payIndex, engine::Call callback) {
        m_defaultCallBack[payIndex] = std::move(callback);
    }
    bool CheckBook(int /*payIndex*/, const engine::Call&) { return false; }

    // The product that is being paid, or granted; null without one.
    PaymentSubItem* GetCurrentPaymentSubItem() const { return m_currentPayingSubItem; }
    PaymentItem* GetCurrentPaymentItem() const {
        return m_currentPayingSubItem == nullptr ? nullptr : m_currentPayingSubItem->PayItem;
    }
    // What is being granted comes when its buyer no longer waits for it: the news must leave the windows that are open.
    bool IsLate() const { return m_isLate; }
    // Grants the coins of the current product, and the larger number of hearts.
    void OnBuyCoinPackageSuccess(bool showMessage = true);

    // The store's reports.
    void OnPurchased(const std::string& productId, const std::string& receipt, const std::string& transactionId);
    void OnPurchaseFailed(const std::string& productId, const std::string& receipt);
    void OnPurchaseCanceled(const std::string& productId);
    void OnRestore(const std::string& productId, const std::string& receipt, const std::string& transactionId);
    // Answers whether the subscription has begun or ended.
    bool OnUpdateSubscriptionDate(engine::DateTime expires, engine::DateTime cancelled);
    // Each fixed step: grants what was paid.
    void Update();

    // Subscriptions, by their numbers.
    bool IsSubscribe(int payIndex);
    int64_t SubscribeLeftTime(int payIndex);  // seconds; -1 without one
    bool IsFreeTrial(int payIndex);
    void Restore(engine::Call callback);
    void RenewSubscriptions() { m_payImplement->RenewSubscriptions(); }
    void RegisterSubscriptionCallBack(engine::Call begun, engine::Call ended);
    void Reconnect() { m_payImplement->InitPayment(); }

private:
    // What the store has reported as paid.
    struct PaidProduct {
        std::string ProductId, Receipt, TransactionId;
        bool operator==(const PaidProduct& other) const {
            return ProductId == other.ProductId && TransactionId == other.TransactionId;
        }
    };

    // Who waits for the goods, and where the purchase began.
    struct Buyer {
        engine::Call Granted;
        std::string Source;
    };
    // Of a purchase that comes when its buyer is gone.
    static constexpr const char* LateSource = "Default";

    PaymentManager();
    PurchaseMethod MethodOr(PurchaseMethod method) const {
        return method == PurchaseMethod::None ? m_payingMethod : method;
    }

    PaymentSubItem& ChooseProduct(PaymentItem& item, PurchaseMethod method);
    void StartWait(const std::string& text);
    void EndWait();
    void ForgetBuyer(const std::string& productId);
    bool HasBuyer(const std::string& productId) const;
    bool IsDue(const PaidProduct& paid) const;
    void Deliver(const PaidProduct& paid);
    void CountPurchase(const PaymentSubItem& product, const std::string& receipt);
    void PaymentSuccessStatistics(const std::string& receipt);
    void GrantByDefault(const PaymentSubItem& product);
    void Complete(const std::string& transactionId);

    std::unique_ptr<PayImplement> m_payImplement;
    bool m_isPurchasingUnavailable = false;
    int m_wait = 0;  // for the purchase, in the wait box; 0 for none
    bool m_isLate = false;
    PaymentSubItem* m_currentPayingSubItem = nullptr;
    std::vector<PaidProduct> m_purchaseSucceedList;
    std::map<std::string, Buyer> m_buyCallback;  // by product id
    std::string m_source = LateSource;           // of what is being granted
    std::map<int, engine::Call> m_defaultCallBack;
    engine::Call m_subscriptionCallback, m_subscriptionCancelCallback;

    PurchaseMethod m_payingMethod = PurchaseMethod::None;
    std::vector<std::unique_ptr<PaymentItem>> PaymentItems;
    ResourceTally m_tally;
};

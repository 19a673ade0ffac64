// The wallet and the store: the coins that the player has, and what he buys from the PaymentCatalogue for real money.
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
#include "core/ModalWindow.h"
#include "core/Stored.h"
#include "economy/PayImplement.h"
#include "economy/PaymentCatalogue.h"
#include "economy/ResourceTally.h"
#include "engine/base/DateTime.h"
#include "engine/base/Life.h"

class PaymentManager {
public:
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

    // The balance, which the profile holds.
    int Coins() const;
    void AddCoins(int count, const std::string& source, bool playSound = false);
    // False, and nothing happens, where there are too few.
    bool ConsumeCoins(int count, const std::string& source);
    // Remembers when the player became poor, where he is.
    void NoteLowCoins() const;
    void SubmitDataToAnalytics();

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
    PaymentSubItem* GetCurrentPaymentSubItem() const {
        return PaymentCatalogue::GetInstance().GetPaymentItemProductID(m_currentProduct);
    }
    PaymentItem* GetCurrentPaymentItem() const {
        const PaymentSubItem* product = GetCurrentPaymentSubItem();
        return product == nullptr ? nullptr : product->PayItem;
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
        double ReportTime = 0;  // since the start
        bool operator==(const PaidProduct& other) const {
            return ProductId == other.ProductId && TransactionId == other.TransactionId;
        }
    };

    // Who waits for the goods, and where the purchase began.
    struct Buyer {
        engine::Call Granted;
        std::string Source;
        const ModalWindow* Window = nullptr;  // the pop-up at that time, to be compared only
        int Unanswered = 0;                   // requests to the store
    };
    // Of a purchase that comes when its buyer is gone.
    static constexpr const char* LateSource = "Default";

    PaymentManager();
    PaymentSubItem& ChooseProduct(PaymentItem& item, PurchaseMethod method);
    void StartWait(const std::string& text);
    void EndWait();
    void ForgetBuyer(const std::string& productId);
    // The buyer goes with the last request that he waits for.
    void CountAnswer(const std::string& productId);
    bool HasBuyer(const std::string& productId) const;
    bool IsDue(const PaidProduct& paid) const;
    bool IsLateFor(const std::string& productId) const;
    void Deliver(const PaidProduct& paid);
    void CountPurchase(const PaymentSubItem& product, const std::string& receipt);
    void PaymentSuccessStatistics(const std::string& receipt);
    void GrantByDefault(const PaymentSubItem& product);
    void Complete(const std::string& transactionId);

    std::unique_ptr<PayImplement> m_payImplement;
    bool m_isPurchasingUnavailable = false;
    int m_wait = 0;  // for the purchase, in the wait box; 0 for none
    bool m_isLate = false;
    std::string m_currentProduct;  // by its id; empty for none
    double m_payTime = 0;          // when it was asked for
    std::vector<PaidProduct> m_purchaseSucceedList;
    std::map<std::string, Buyer> m_buyCallback;  // by product id
    std::string m_source = LateSource;           // of what is being granted
    std::map<int, engine::Call> m_defaultCallBack;
    engine::Call m_subscriptionCallback, m_subscriptionCancelCallback;

    ResourceTally m_tally;
};

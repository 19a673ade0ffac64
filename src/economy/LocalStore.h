// A store for tests and scripts: it sells every product and takes no money. What was paid and not delivered lies in a
// file, as a real store keeps it elsewhere, so that it outlives the game.
//
//     LocalStore store(folder / "store.json");
//     store.Take();
//     PaymentManager::GetInstance().Reconnect();
#pragma once

#include <filesystem>

#include "economy/PurchaseService.h"

class LocalStore : public PurchaseService, public engine::Living {
public:
    // What becomes of a purchase.
    enum class Outcome {
        Succeeds,
        Fails,
        Cancelled,
        Slow,     // paid, but reported when the player has stopped waiting
        Late,     // only after the next start
        Unheard,  // the store doesn't hear that the goods are delivered
    };

    explicit LocalStore(std::filesystem::path file);

    // Of all purchases from now on.
    void SetOutcome(Outcome outcome) { m_outcome = outcome; }

    void Initialize(const std::vector<Offer>& offers, Reports reports) override;
    std::vector<StoreProduct> Products() const override;
    void Purchase(const std::string& productId, const std::string& developerPayload) override;
    void Complete(const std::string& transactionId) override;
    SubscriptionDetails ReadSubscription(const StoreProduct& product, const std::string&) const override;
    bool CanRestore() const override { return true; }
    void RestoreTransactions(engine::Callback<void(bool)> answer) override;

private:
    struct Sale {
        std::string ProductId, TransactionId;
        bool IsCompleted = false;  // a subscription stays in the books

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("ProductId", ProductId);
            fields("TransactionId", TransactionId);
            fields("IsCompleted", IsCompleted);
        }
    };
    struct Books {
        int Count = 0;  // all purchases so far
        std::vector<Sale> Sales;

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("Count", Count);
            fields("Sales", Sales);
        }
    };

    StoreProduct ProductOf(const Offer& offer) const;
    StoreProduct ProductOf(const std::string& id) const;
    void Report(const Sale& sale) const;
    void Save() const;

    std::filesystem::path m_file;
    Books m_books;
    std::vector<Offer> m_offers;
    Reports m_reports;
    Outcome m_outcome = Outcome::Succeeds;
};

/*
 * Plays a store whose books are a JSON file. Purchase enters a sale and saves it before a delayed
 * report tells of it, and Complete strikes it out or marks it. Sales that are still open are
 * reported again by Initialize, so a delivery that was cut short is made up for at the next start.
 * The outcome chosen decides which of these steps is left out or comes late.
 */
#include "economy/LocalStore.h"

#include <algorithm>

#include "core/Timer.h"
#include "engine/services/Files.h"
#include "engine/services/JsonRecord.h"

namespace {

constexpr double Dialogue = 1;  // seconds that the player spends with the store's own window
constexpr double LongDialogue = 12;

// With all that a real one has inside.
std::string ReceiptOf(const std::string& transactionId) {
    // IAPManager's HasDetails accepts this store's name without opening the payload, so the empty
    // "json" is enough.
    const engine::Json payload{{"json", "{}"}, {"signature", transactionId}};
    return engine::PrintJson({{"Store", "AppleAppStore"}, {"Payload", engine::PrintJson(payload)}});
}

}  // namespace

LocalStore::LocalStore(std::filesystem::path file) : m_file(std::move(file)) {
    if (const auto text = engine::Files::Read(m_file))
        m_books = engine::ReadRecord<Books>(engine::ParseJson(*text));
    else
        Save();
}

void LocalStore::Save() const {
    engine::Files::Write(m_file, engine::PrintJsonIndented(engine::WriteRecord(m_books)));
}

void LocalStore::Initialize(const std::vector<Offer>& offers, Reports reports) {
    m_offers = offers;
    m_reports = std::move(reports);
    // Comes before the open sales, so that the listener is ready for them. The loop runs over a
    // copy, because a report may lead to Complete, which erases from the books.
    m_reports.Initialized();
    for (const Sale& sale : std::vector<Sale>(m_books.Sales))
        if (!sale.IsCompleted) Report(sale);
}

std::vector<StoreProduct> LocalStore::Products() const {
    std::vector<StoreProduct> products;
    for (const Offer& offer : m_offers) products.push_back(ProductOf(offer));
    return products;
}

StoreProduct LocalStore::ProductOf(const Offer& offer) const {
    StoreProduct product;
    product.Id = product.StoreSpecificId = product.Title = offer.ProductId;
    product.IsSubscription = offer.IsSubscription;
    // Finds the first sale of the product, which needn't be the newest.
    const auto sale = std::ranges::find(m_books.Sales, offer.ProductId, &Sale::ProductId);
    if (sale == m_books.Sales.end()) return product;
    product.TransactionId = sale->TransactionId;
    product.Receipt = ReceiptOf(sale->TransactionId);
    return product;
}

StoreProduct LocalStore::ProductOf(const std::string& id) const {
    const auto offer = std::ranges::find(m_offers, id, &Offer::ProductId);
    // An id that was never offered still gives a product, so that a failure can be reported for
    // it.
    return ProductOf(offer == m_offers.end() ? Offer{id} : *offer);
}

void LocalStore::Report(const Sale& sale) const {
    StoreProduct product = ProductOf(sale.ProductId);
    // With sale-1 and sale-2 of one product, ProductOf would fill in sale-1 for both.
    product.TransactionId = sale.TransactionId;
    product.Receipt = ReceiptOf(sale.TransactionId);
    m_reports.Purchased(product);
}

void LocalStore::Purchase(const std::string& productId, const std::string&) {
    if (m_outcome == Outcome::Fails || m_outcome == Outcome::Cancelled) {
        const Failure reason = m_outcome == Outcome::Fails ? Failure::PaymentDeclined : Failure::UserCancelled;
        return Timer::AddDelayFunc(
            Dialogue, Tied([this, productId, reason] { m_reports.PurchaseFailed(ProductOf(productId), reason); }));
    }
    // The count is saved and never goes down, so an id isn't used again after its sale is erased.
    const Sale sale{productId, "sale-" + std::to_string(++m_books.Count)};
    m_books.Sales.push_back(sale);
    Save();
    // The sale is in the file already; the next Initialize reports it.
    if (m_outcome == Outcome::Late) return;
    Timer::AddDelayFunc(m_outcome == Outcome::Slow ? LongDialogue : Dialogue, Tied([this, sale] { Report(sale); }));
}

void LocalStore::Complete(const std::string& transactionId) {
    const auto sale = std::ranges::find(m_books.Sales, transactionId, &Sale::TransactionId);
    // When unheard, the sale stays open and is reported again by the next Initialize. An unknown
    // id changes nothing.
    if (m_outcome == Outcome::Unheard || sale == m_books.Sales.end()) return;
    if (ProductOf(sale->ProductId).IsSubscription)
        sale->IsCompleted = true;
    else
        m_books.Sales.erase(sale);
    Save();
}

SubscriptionDetails LocalStore::ReadSubscription(const StoreProduct&, const std::string&) const {
    constexpr double Days = 30;
    return {.RemainingTime = engine::TimeSpan::FromDays(Days)};
}

void LocalStore::RestoreTransactions(engine::Callback<void(bool)> answer) {
    // The answer goes first, as IAPManager sets its mark for restored subscriptions in it. Then
    // all sales in the books follow, completed ones too.
    answer(!m_books.Sales.empty());
    for (const Sale& sale : std::vector<Sale>(m_books.Sales)) Report(sale);
}

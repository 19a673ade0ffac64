#include "economy/GrantedPurchases.h"

#include <algorithm>

#include "cloud/CloudSyncManager.h"
#include "core/TextValues.h"
#include "profile/LocalUser.h"

namespace {

// The store soon hears of each, so the last ones are enough.
constexpr size_t MostKept = 100;

std::vector<std::string_view> TransactionsIn(const std::string& text) {
    return Split(text, "\n", Pieces::Filled);
}

// Those of the first text, and behind them what the second one has besides.
std::string Together(const std::string& first, const std::string& second) {
    std::vector<std::string_view> all = TransactionsIn(first);
    for (const std::string_view transaction : TransactionsIn(second))
        if (std::ranges::find(all, transaction) == all.end()) all.push_back(transaction);
    std::string text;
    for (size_t i = all.size() > MostKept ? all.size() - MostKept : 0; i < all.size(); ++i)
        text += (text.empty() ? "" : "\n") + std::string(all[i]);
    return text;
}

}  // namespace

bool GrantedPurchases::Contains(const std::string& transactionId) {
    return !transactionId.empty() &&
           std::ranges::count(TransactionsIn(LocalUser::Current.GrantedPurchases), transactionId) > 0;
}

void GrantedPurchases::Add(const std::string& transactionId) {
    LocalUser::Current.GrantedPurchases = Together(LocalUser::Current.GrantedPurchases, transactionId);
}

void GrantedPurchases::MergeWithCloud() {
    CloudSyncManager::AddCustomerSyncMethod(
        std::string(LocalUser::Current.GrantedPurchases.Cloud().Key),
        [](CloudGameUser& record) {
            LocalUser::Current.GrantedPurchases =
                Together(record.GrantedPurchases, LocalUser::Current.GrantedPurchases);
        },
        [](CloudGameUser& record) {
            record.GrantedPurchases = Together(record.GrantedPurchases, LocalUser::Current.GrantedPurchases);
        });
}

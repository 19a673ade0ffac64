/*
 * Holds what can be bought as a list of entries by pay index, each with at most one product per
 * purchase method. Calls to AddPaymentItem fill the list, RefreshAvailableProducts later cuts it
 * down to what a map of product ids names, and the lookups hand out pointers into it. Those
 * pointers last only until their product or entry is removed. A lookup that takes a method reads
 * None as the paying method at the moment of the call, so SetPayingMethod belongs before the
 * products are added.
 */
#include "economy/PaymentCatalogue.h"

#include <algorithm>
#include <array>

#include "core/EnumHelper.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace {

// GetMinSubOrder starts from this value and returns it for an entry without products, so an order
// above it would not show in the result.
constexpr int NoOrder = 9999;

// Only its position ties a name to a PurchaseMethod, so the sequence must follow that enum.
constexpr std::array<std::string_view, 14> MethodNames{
    "None",
    "WP_AE",
    "Billing_Plugin",
    "Tundrel_SDK",
    "Omrie_SDK",
    "WP_MG",
    "Platform_IAP",
    "Sorbel_SDK_SMS",
    "Sorbel_SDK_AliPay",
    "Sorbel_SDK_Wechat",
    "GesselSDK_Third",
    "GesselSDK_Sms",
    "CloudMoolahStore",
    "Pontar_SDK",
};

}  // namespace

std::string_view NameOf(PurchaseMethod method) {
    return EnumHelper::NameIn(MethodNames, method);
}

PaymentCatalogue& PaymentCatalogue::GetInstance() {
    static PaymentCatalogue instance;
    return instance;
}

// Products added earlier under None stay with the method that was current then; only later calls
// resolve None to the new one.
void PaymentCatalogue::SetPayingMethod(PurchaseMethod method) {
    m_payingMethod = method;
    engine::Log::Info("[Payment]-------------------------------------- PayingMethod = " + std::string(NameOf(method)));
}

PaymentSubItem& PaymentItem::AddPaymentSubItem(const std::string& productId, const std::string& priceStr, float price,
                                               PurchaseMethod method, int coins) {
    PaymentSubItem& product = SubItems.Add(method, {});
    product.ProductId = productId;
    product.PriceStr = priceStr;
    product.Price = price;
    product.PayType = method;
    // Both start equal. A bonus is later put into GiveCoins alone, so BaseCoins remains the figure
    // to calculate from.
    product.GiveCoins = product.BaseCoins = coins;
    // The back pointer needs this entry to stay at its address, which is why the catalogue holds
    // entries by unique_ptr.
    product.PayItem = this;
    return product;
}

PaymentSubItem& PaymentItem::GetDefaultSubItem() {
    return SubItems.At(PaymentCatalogue::GetInstance().PayingMethod());
}

int PaymentItem::GetMinSubOrder() const {
    int order = NoOrder;
    for (const auto& [method, product] : SubItems) order = std::min(order, product.Order);
    return order;
}

// Null for an entry without products. Of equal orders the one that comes first in the map wins,
// because the comparison is strict.
PaymentSubItem* PaymentItem::GetMinOrderSubItem() {
    PaymentSubItem* first = nullptr;
    for (auto& [method, product] : SubItems)
        if (first == nullptr || product.Order < first->Order) first = &product;
    return first;
}

PaymentItem& PaymentCatalogue::AddPaymentItem(int payIndex, const std::string& itemName, const std::string& productId,
                                              const std::string& priceStr, float price, int coins,
                                              PurchaseMethod method) {
    PaymentItem* item = GetPaymentItemByIndex(payIndex);
    // The name and the coin count shape the entry only when it is new. For a number that exists,
    // itemName is ignored and CoinPackage stays as it was.
    if (item == nullptr) item = &AddPaymentItem(payIndex, itemName, coins > 0);
    item->AddPaymentSubItem(productId, priceStr, price, MethodOr(method), coins);
    return *item;
}

PaymentItem& PaymentCatalogue::AddPaymentItem(int payIndex, const std::string& itemName, bool showInStore) {
    if (GetPaymentItemByIndex(payIndex) != nullptr) throw engine::Error("duplicate payindex!");
    PaymentItem& item = *m_items.emplace_back(std::make_unique<PaymentItem>());
    item.PayIndex = payIndex;
    item.ItemName = itemName;
    item.CoinPackage = showInStore;
    return item;
}

PaymentItem* PaymentCatalogue::GetPaymentItemByIndex(int payIndex) {
    for (const auto& item : m_items)
        if (item->PayIndex == payIndex) return item.get();
    return nullptr;
}

PaymentItem* PaymentCatalogue::GetPaymentItemByName(const std::string& name) {
    for (const auto& item : m_items)
        if (item->ItemName == name) return item.get();
    return nullptr;
}

PaymentSubItem* PaymentCatalogue::GetPaymentSubItem(int payIndex, PurchaseMethod method) {
    PaymentItem* item = GetPaymentItemByIndex(payIndex);
    return item == nullptr ? nullptr : item->SubItems.TryGet(MethodOr(method));
}

// Searches across all methods and returns the first match, so two products with one id could not
// be told apart here.
PaymentSubItem* PaymentCatalogue::GetPaymentItemProductID(const std::string& productId) {
    for (const auto& item : m_items)
        for (auto& [method, product] : item->SubItems)
            if (product.ProductId == productId) return &product;
    return nullptr;
}

// A coin pack without a product for the method is left out, so the result can be shorter than
// GetShopStoreCoinsPackageCount says.
std::vector<PaymentSubItem*> PaymentCatalogue::GetShopStoreCoinsPackage(PurchaseMethod method) {
    std::vector<PaymentSubItem*> packs;
    for (const auto& item : m_items)
        if (PaymentSubItem* pack = item->CoinPackage ? item->SubItems.TryGet(MethodOr(method)) : nullptr)
            packs.push_back(pack);
    return packs;
}

int PaymentCatalogue::GetShopStoreCoinsPackageCount() const {
    return static_cast<int>(
        std::count_if(m_items.begin(), m_items.end(), [](const auto& item) { return item->CoinPackage; }));
}

int PaymentCatalogue::GetMaxGiveGold(PurchaseMethod method) {
    const std::vector<PaymentSubItem*> packs = GetShopStoreCoinsPackage(method);
    // The cast drops the fraction: 600 coins for 4.99 gain 600 - 49 = 551.
    const auto gain = [](const PaymentSubItem* pack) { return pack->GiveCoins - static_cast<int>(pack->Price * 10); };
    // Starting from the first pack instead of 0 lets the result be negative when every pack gives
    // less than ten coins a dollar.
    int best = packs.empty() ? 0 : gain(packs.front());
    for (const PaymentSubItem* pack : packs) best = std::max(best, gain(pack));
    return best;
}

PaymentItem* PaymentCatalogue::GetMinOrderItem(const std::vector<int>& payIndices) {
    PaymentItem* first = nullptr;
    for (const int payIndex : payIndices) {
        PaymentItem* item = GetPaymentItemByIndex(payIndex);
        // Numbers without an entry are skipped, and of equal orders the earlier number in the list
        // wins.
        if (item != nullptr && (first == nullptr || item->GetMinSubOrder() < first->GetMinSubOrder())) first = item;
    }
    return first;
}

void PaymentCatalogue::ClearCatalogue() {
    m_items.clear();
}

void PaymentCatalogue::RefreshAvailableProducts(const engine::OrderedMap<std::string, int>& orders) {
    for (const auto& item : m_items) {
        // The methods are collected first and removed after the loop, since removing them inside
        // it would change the map being walked.
        std::vector<PurchaseMethod> gone;
        for (auto& [method, product] : item->SubItems) {
            if (const int* order = orders.TryGet(product.ProductId))
                product.Order = *order;
            else
                gone.push_back(method);
        }
        for (const PurchaseMethod method : gone) item->SubItems.Remove(method);
    }
    // An entry that has lost its last product goes too, and its number is then unknown to the
    // lookups. An empty map of orders therefore empties the whole catalogue.
    std::erase_if(m_items, [](const auto& item) { return item->SubItems.Empty(); });
}

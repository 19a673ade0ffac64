#include "economy/PaymentManager.h"

#include <algorithm>
#include <array>

#include "core/Attribution.h"
#include "core/DB.h"
#include "core/EnumHelper.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/TypeExtend.h"
#include "economy/EconomyEvents.h"
#include "engine/base/Log.h"
#include "profile/LocalUser.h"

namespace {

// When the player became poor. The key is there only while the player is.
const std::string LowCoinsKey = LogOut::Keeps("LowCoinsTime");
constexpr int PoorBelow = 100;
constexpr int NoOrder = 9999;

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

PaymentManager::PaymentManager()
    : m_payImplement(std::make_unique<PayImplement>()), m_tally({"Coins", "Coins", true, "Conis"}) {}

PaymentManager& PaymentManager::GetInstance() {
    static PaymentManager instance;
    return instance;
}

void PaymentManager::Init(std::unique_ptr<PayImplement> store) {
    m_payImplement = std::move(store);
    InitPaymentSDKResult = m_isPurchasingUnavailable = false;
    for (const auto& item : PaymentItems)
        for (const auto& [method, product] : item->SubItems) {
            if (item->isSubscription)
                m_payImplement->AddSubscribe(product.ProductId);
            else
                m_payImplement->AddProduct(product.ProductId);
        }
    m_payImplement->InitPayment();
}

void PaymentManager::OnInitSucceed() {
    m_isPurchasingUnavailable = false;
    for (const auto& item : PaymentItems)
        for (auto& [method, product] : item->SubItems)
            if (const std::string price = m_payImplement->GetProductPrice(product.ProductId); !price.empty())
                product.PriceStr = price;
}

void PaymentManager::SetPayingMethod(PurchaseMethod method) {
    m_payingMethod = method;
    engine::Log::Info("[Payment]-------------------------------------- PayingMethod = " + std::string(NameOf(method)));
}

int PaymentManager::Coins() const {
    return LocalUser::Current.Coins;
}

void PaymentManager::AddCoins(int count, const std::string& source, bool playSound) {
    if (count < 1) return;
    if (playSound) GameAudio::PlaySound("Purchase");
    LocalUser::Current.Coins = TypeExtend::AddWithinRange(std::max(Coins(), 0), count);
    if (Coins() > PoorBelow) DB::DeleteKey(LowCoinsKey);
    m_tally.Add(GA::Flow::Source, count, source);
}

bool PaymentManager::ConsumeCoins(int count, const std::string& source) {
    if (count <= 0 || Coins() < count) return false;
    EconomyEvents::CoinsAreSpent(count);
    LocalUser::Current.Coins -= count;
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) statistics->TotalCostGold += count;
    if (Coins() < PoorBelow && !DB::HasKey(LowCoinsKey)) DB::SetLong(LowCoinsKey, GlobalVars::TimeNow().Ticks);
    Attribution::Track("CoinSpend");
    EconomyEvents::CoinsWereSpent(count);
    m_tally.Add(GA::Flow::Sink, count, source);
    return true;
}

void PaymentManager::SubmitDataToAnalytics() {
    if (m_tally.Submit()) GA::ResetCustomDimensions();
}

PaymentManager::PaymentSubItem& PaymentManager::PaymentItem::AddPaymentSubItem(const std::string& productId,
                                                                               const std::string& priceStr, float price,
                                                                               PurchaseMethod method, int coins) {
    PaymentSubItem& product = SubItems.Add(method, {});
    product.ProductId = productId;
    product.PriceStr = priceStr;
    product.Price = price;
    product.PayType = method;
    product.GiveCoins = product.BaseCoins = coins;
    product.PayItem = this;
    return product;
}

PaymentManager::PaymentSubItem& PaymentManager::PaymentItem::GetDefaultSubItem() {
    return SubItems.At(GetInstance().PayingMethod());
}

int PaymentManager::PaymentItem::GetMinSubOrder() const {
    int order = NoOrder;
    for (const auto& [method, product] : SubItems) order = std::min(order, product.Order);
    return order;
}

PaymentManager::PaymentSubItem* PaymentManager::PaymentItem::GetMinOrderSubItem() {
    PaymentSubItem* first = nullptr;
    for (auto& [method, product] : SubItems)
        if (first == nullptr || product.Order < first->Order) first = &product;
    return first;
}

PaymentManager::PaymentItem& PaymentManager::AddPaymentItem(int payIndex, const std::string& itemName,
                                                            const std::string& productId, const std::string& priceStr,
                                                            float price, int coins, PurchaseMethod method) {
    PaymentItem* item = GetPaymentItemByIndex(payIndex);
    if (item == nullptr) item = &AddPaymentItem(payIndex, itemName, coins > 0);
    item->AddPaymentSubItem(productId, priceStr, price, MethodOr(method), coins);
    return *item;
}

PaymentManager::PaymentItem& PaymentManager::AddPaymentItem(int payIndex, const std::string& itemName,
                                                            bool showInStore) {
    if (GetPaymentItemByIndex(payIndex) != nullptr) throw engine::Error("duplicate payindex!");
    PaymentItem& item = *PaymentItems.emplace_back(std::make_unique<PaymentItem>());
    item.PayIndex = payIndex;
    item.ItemName = itemName;
    item.CoinPackage = showInStore;
    return item;
}

PaymentManager::PaymentItem* PaymentManager::GetPaymentItemByIndex(int payIndex) {
    for (const auto& item : PaymentItems)
        if (item->PayIndex == payIndex) return item.get();
    return nullptr;
}

PaymentManager::PaymentItem* PaymentManager::GetPaymentItemByName(const std::string& name) {
    for (const auto& item : PaymentItems)
        if (item->ItemName == name) return item.get();
    return nullptr;
}

PaymentManager::PaymentSubItem* PaymentManager::GetPaymentSubItem(int payIndex, PurchaseMethod method) {
    PaymentItem* item = GetPaymentItemByIndex(payIndex);
    return item == nullptr ? nullptr : item->SubItems.TryGet(MethodOr(method));
}

PaymentManager::PaymentSubItem* PaymentManager::GetPaymentItemProductID(const std::string& productId) {
    for (const auto& item : PaymentItems)
        for (auto& [method, product] : item->SubItems)
            if (product.ProductId == productId) return &product;
    return nullptr;
}

std::vector<PaymentManager::PaymentSubItem*> PaymentManager::GetShopStoreCoinsPackage(PurchaseMethod method) {
    std::vector<PaymentSubItem*> packs;
    for (const auto& item : PaymentItems)
        if (PaymentSubItem* pack = item->CoinPackage ? item->SubItems.TryGet(MethodOr(method)) : nullptr)
            packs.push_back(pack);
    return packs;
}

int PaymentManager::GetShopStoreCoinsPackageCount() const {
    return static_cast<int>(
        std::count_if(PaymentItems.begin(), PaymentItems.end(), [](const auto& item) { return item->CoinPackage; }));
}

int PaymentManager::GetMaxGiveGold(PurchaseMethod method) {
    const std::vector<PaymentSubItem*> packs = GetShopStoreCoinsPackage(method);
    const auto gain = [](const PaymentSubItem* pack) { return pack->GiveCoins - static_cast<int>(pack->Price * 10); };
    int best = packs.empty() ? 0 : gain(packs.front());
    for (const PaymentSubItem* pack : packs) best = std::max(best, gain(pack));
    return best;
}

PaymentManager::PaymentItem* PaymentManager::GetMinOrderItem(const std::vector<int>& payIndices) {
    PaymentItem* first = nullptr;
    for (const int payIndex : payIndices) {
        PaymentItem* item = GetPaymentItemByIndex(payIndex);
        if (item != nullptr && (first == nullptr || item->GetMinSubOrder() < first->GetMinSubOrder())) first = item;
    }
    return first;
}

void PaymentManager::ClearCatalogue() {
    m_currentPayingSubItem = nullptr;
    PaymentItems.clear();
}

void PaymentManager::RefreshAvailableProducts(const engine::OrderedMap<std::string, int>& orders) {
    m_currentPayingSubItem = nullptr;
    for (const auto& item : PaymentItems) {
        std::vector<PurchaseMethod> gone;
        for (auto& [method, product] : item->SubItems) {
            if (const int* order = orders.TryGet(product.ProductId))
                product.Order = *order;
            else
                gone.push_back(method);
        }
        for (const PurchaseMethod method : gone) item->SubItems.Remove(method);
    }
    std::erase_if(PaymentItems, [](const auto& item) { return item->SubItems.Empty(); });
}

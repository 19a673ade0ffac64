/*
 * Opens the store with the catalogue's products and changes the player's coin balance. Init
 * registers what the catalogue holds at that moment, so the catalogue has to be filled before;
 * OnInitSucceed then replaces the price texts with the store's own. The balance itself lives in
 * LocalUser::Current, and both AddCoins and ConsumeCoins enter their changes in the tally that
 * SubmitDataToAnalytics sends.
 */
#include "economy/PaymentManager.h"

#include <algorithm>

#include "core/Attribution.h"
#include "core/DB.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/TypeExtend.h"
#include "economy/EconomyEvents.h"
#include "engine/scene/Button.h"
#include "profile/LocalUser.h"

namespace {

// When the player became poor. The key is there only while the player is.
const std::string LowCoinsKey = LogOut::Keeps("LowCoinsTime");
constexpr int PoorBelow = 100;

}  // namespace

// A plain PayImplement stands in until Init brings the store, so m_payImplement can be used
// without a null check.
PaymentManager::PaymentManager()
    : m_payImplement(std::make_unique<PayImplement>()), m_tally({"Coins", "Coins", true, "Conis"}) {}

PaymentManager& PaymentManager::GetInstance() {
    static PaymentManager instance;
    return instance;
}

void PaymentManager::Init(std::unique_ptr<PayImplement> store) {
    m_payImplement = std::move(store);
    // Reset before InitPayment, so that a report made during that call is not overwritten.
    InitPaymentSDKResult = m_isPurchasingUnavailable = false;
    for (const auto& item : PaymentCatalogue::GetInstance().PaymentItems())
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
    for (const auto& item : PaymentCatalogue::GetInstance().PaymentItems())
        for (auto& [method, product] : item->SubItems)
            if (const std::string price = m_payImplement->GetProductPrice(product.ProductId); !price.empty())
                product.PriceStr = price;
}

int PaymentManager::Coins() const {
    return LocalUser::Current.Coins;
}

void PaymentManager::AddCoins(int count, const std::string& source, bool playSound) {
    if (count < 1) return;
    if (playSound) GameAudio::PlaySound("Purchase");
    // A negative balance counts as 0 here: -5 plus 50 gives 50.
    LocalUser::Current.Coins = TypeExtend::AddWithinRange(std::max(Coins(), 0), count);
    if (Coins() > PoorBelow) DB::DeleteKey(LowCoinsKey);
    m_tally.Add(GA::Flow::Source, count, source);
}

// A count of 0 or less is refused as well. The two events enclose the change: listeners to the
// first still see the old balance, those to the second the new one.
bool PaymentManager::ConsumeCoins(int count, const std::string& source) {
    engine::Button::ExpectSeen("coins");
    if (count <= 0 || Coins() < count) return false;
    EconomyEvents::CoinsAreSpent(count);
    LocalUser::Current.Coins -= count;
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) statistics->TotalCostGold += count;
    NoteLowCoins();
    Attribution::Track("CoinSpend");
    EconomyEvents::CoinsWereSpent(count);
    m_tally.Add(GA::Flow::Sink, count, source);
    return true;
}

void PaymentManager::NoteLowCoins() const {
    // An existing key is left alone, so it keeps the first moment. Going from 120 to 90 coins
    // stores the time, and going on to 60 does not move it.
    if (Coins() < PoorBelow && !DB::HasKey(LowCoinsKey)) DB::SetLong(LowCoinsKey, GlobalVars::TimeNow().Ticks);
}

void PaymentManager::SubmitDataToAnalytics() {
    if (m_tally.Submit()) GA::ResetCustomDimensions();
}

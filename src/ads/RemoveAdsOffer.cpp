/*
 * Sells the removal of ads and applies it once paid. The side button and Buy share IsOpen, so the
 * offer vanishes as soon as the adapter reports a removal. The adapter is looked up at each call
 * and not kept.
 */
#include "ads/RemoveAdsOffer.h"

#include "core/GA.h"
#include "core/GlobalVars.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Localization.h"
#include "ui/SideBoard.h"

namespace {

constexpr int Product = static_cast<int>(PayIndex::ADS_Remove);

void Remove() {
    GlobalVars::Ads().SetHasBuyRemoveAds(true);
}

}  // namespace

bool RemoveAdsOffer::IsOpen() {
    // A removal earned by watching videos closes the offer too.
    return !GlobalVars::Ads().HasBuyRemoveAds() &&
           PaymentCatalogue::GetInstance().GetPaymentSubItem(Product) != nullptr;
}

void RemoveAdsOffer::Buy(const std::string& report, engine::Call then) {
    if (!IsOpen()) return;
    PaymentManager::GetInstance().BuyItem(Product, "RemoveAds", engine::Free([report, then] {
                                              // Ads are removed first, so that `then` already
                                              // finds them gone.
                                              Remove();
                                              GA::LogEvent(report);
                                              then();
                                          }));
}

void RemoveAdsOffer::Start() {
    // Covers a payment that arrives without the callback given in Buy.
    PaymentManager::GetInstance().RegisterDefaultCallBack(Product, Remove);
    SideBoard::Of("RemoveAds") = {
        .IsShown = IsOpen,
        .Text = engine::Free([] { return engine::Localization::Get("RemoveAds"); }),
        .OnTap = engine::Free([] { Buy("RemoveAds:Hud"); }),
    };
}

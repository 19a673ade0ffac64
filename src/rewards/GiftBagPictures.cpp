// The pictures of gift packs, which come from the web before anybody needs them.
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/HttpCache.h"
#include "engine/services/Picture.h"
#include "rewards/GiftBagManager.h"

void GiftBagManager::StartCacheImg() const {
    constexpr double DaysAhead = 14;
    for (const CloudGiftBag& bag : GiftBags) {
        const bool isFarOff = bag.HasSpecialDate() && (bag.SpecialDate - GlobalVars::TimeNow()).TotalDays() > DaysAhead;
        if (bag.ImgUrl.empty() || isFarOff || !MatchCondition(bag, true) || engine::HttpCache::Has(bag.ImgUrl))
            continue;
        engine::Log::Info("Try Cache gift pack img!");
        engine::Guard("picture of a gift pack", [&] {
            const auto request = std::make_shared<engine::HttpRequest>(
                bag.ImgUrl, engine::HttpMethod::Get, [](engine::HttpRequest&, const engine::HttpAnswer* answer) {
                    if (answer != nullptr && answer->Success()) engine::Log::Info("gift pack img cache end!");
                });
            request->UseCache = true;
            request->Send();
        });
    }
}

// Of the present pack; one that isn't there yet is shown the next time.
void GiftBagManager::LoadCacheImg() const {
    CloudGiftBag* bag = CurrentGift();
    if (bag == nullptr || bag->img != nullptr || bag->ImgUrl.empty()) return;
    engine::Guard("picture of a gift pack", [&] {
        if (const std::optional<std::string> bytes = engine::HttpCache::Read(bag->ImgUrl))
            bag->img = std::make_shared<engine::Texture>(engine::DecodePicture(*bytes));
    });
}

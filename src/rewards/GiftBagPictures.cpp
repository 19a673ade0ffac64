// The pictures of gift packs, which come from the web before anybody needs them.
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/HttpCache.h"
#include "engine/services/Jobs.h"
#include "engine/services/Picture.h"
#include "rewards/GiftBagManager.h"

// Looks at the whole table, not just at present offers, so that a picture can be there before its
// pack is drawn.
void GiftBagManager::StartCacheImg() const {
    constexpr double DaysAhead = 14;
    for (const CloudGiftBag& bag : GiftBags) {
        // A pack whose day is 10 days away is fetched now, one 20 days away is left for later.
        // MatchCondition gets true below, or no pack would be fetched before its day.
        const bool isFarOff = bag.HasSpecialDate() && (bag.SpecialDate - GlobalVars::TimeNow()).TotalDays() > DaysAhead;
        if (bag.ImgUrl.empty() || isFarOff || !MatchCondition(bag, true) || engine::HttpCache::Has(bag.ImgUrl))
            continue;
        engine::Log::Info("Try Cache gift pack img!");
        engine::Guard("picture of a gift pack", [&] {
            const auto request = std::make_shared<engine::HttpRequest>(
                bag.ImgUrl, engine::HttpMethod::Get, [](engine::HttpRequest&, const engine::HttpAnswer* answer) {
                    if (answer != nullptr && answer->Success()) engine::Log::Info("gift pack img cache end!");
                });
            // The answer is merely logged; LoadCacheImg takes the picture from the cache, so the
            // request must use it.
            request->UseCache = true;
            request->Send();
        });
    }
}

// Without a picture to load, the action runs at once. Otherwise it waits for the decoding, and
// doesn't run if no pack is present by then.
void GiftBagManager::LoadCacheImg(const engine::Call& then) const {
    const CloudGiftBag* const bag = CurrentGift();
    if (bag == nullptr || bag->img != nullptr || bag->ImgUrl.empty() || !engine::HttpCache::Has(bag->ImgUrl))
        return then();
    // The address is copied, since the pack may be gone when the job ends; it also tells whether
    // the present pack is still the one that the picture belongs to.
    const std::string address = bag->ImgUrl;
    const auto pixels = std::make_shared<engine::Pixels>();
    engine::Jobs::Run(
        [pixels, address] { *pixels = engine::DecodePicture(engine::HttpCache::Read(address).value_or("")); },
        Tied([this, pixels, address, then] {
            // The packs may have been replaced meanwhile.
            CloudGiftBag* const present = CurrentGift();
            if (present == nullptr) return;
            if (present->ImgUrl == address && !pixels->Empty())
                present->img = std::make_shared<engine::Texture>(std::move(*pixels));
            then();
        }));
}

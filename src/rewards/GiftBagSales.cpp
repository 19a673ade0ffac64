// How a gift pack is paid for, with money or with videos, and what its buyer gets.
#include <algorithm>

#include "core/BackEnd.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "core/Timer.h"
#include "economy/PaymentManager.h"
#include "economy/RewardGranter.h"
#include "economy/UINewItem.h"
#include "economy/UIStore.h"
#include "engine/services/Json.h"
#include "profile/LocalUser.h"
#include "rewards/GiftBagManager.h"
#include "rewards/GiftKeys.h"

namespace {

constexpr const char* GiftBagSource = "NewGiftBag";

// The pack that the player has begun to pay for, as a row of the table.
Stored<std::string> s_inPayment{LogOut::Keeps("GiftBagInPayment")};

std::string VideoOfPacks() {
    return GameEnviroment::Instance().GetAdsId(PlacementID::discount);
}

}  // namespace

// Without a present pack nothing happens, and the callback doesn't run.
void GiftBagManager::BuyGiftBag(engine::Call callback) {
    if (const CloudGiftBag* bag = CurrentGift()) BuyGiftBag(*bag, std::move(callback));
}

// Nobody gets a pack twice, however fast he taps.
void GiftBagManager::BuyGiftBag(const CloudGiftBag& bag, engine::Call callback) {
    if (HasBought(bag)) return;
    if (bag.IsForVideos()) return WatchVideo(bag, callback);
    // The row is stored before the store is asked, so that a payment that ends after a restart
    // still finds its pack. It holds the fields that granting, counting and logging need.
    s_inPayment = engine::Json{{"Id", bag.Id},           {"GaKey", bag.GaKey},
                               {"Content", bag.Content}, {"PayIndex", bag.PayIndex},
                               {"Price", bag.Price},     {"PopPosition", bag.PopPosition}}
                      .dump();
    // The pack is captured as a copy, because GiftBags may be refilled before the payment ends.
    PaymentManager::GetInstance().BuyGiftBag(bag.PayIndex, GiftBagSource,
                                             Tied([this, bag, callback] { ProcessBuyGiftBag(bag, callback); }));
}

void GiftBagManager::WatchVideo(const CloudGiftBag& bag, const engine::Call& callback) {
    const auto popPos = static_cast<PopPos>(bag.PopPosition);
    const auto watched = [this, bag, popPos, callback] {
        // The count is stored under the pack's occasion, so it goes on after a restart, and starts
        // again at 0 with the next draw.
        const int count = DB::GetInt(GiftKeys::VideoCount.Of(popPos)) + 1;
        DB::SetInt(GiftKeys::VideoCount.Of(popPos), count);
        // For these packs Sale is the number of videos. With 3, the first two store their time and
        // run the callback, and the third grants the pack.
        if (static_cast<float>(count) >= bag.Sale) return ProcessBuyGiftBag(bag, callback);
        const engine::DateTime now = GlobalVars::TimeNow();
        DB::SetLong(GiftKeys::VideoTime.Of(popPos), now.Ticks);
        // The captured pack is a copy, so the time must also be set in the table's own pack, where
        // AdsCDTime reads it. After a new table the pack may no longer be there.
        const auto pack = std::ranges::find(GiftBags, bag.Id, &CloudGiftBag::Id);
        if (pack != GiftBags.end()) pack->watchAdsTime = now;
        callback();
    };
    GlobalVars::Ads().ShowVideo(Tied(watched), VideoOfPacks());
}

void GiftBagManager::ProcessBuyGiftBag(const CloudGiftBag& bag, const engine::Call& callback) {
    constexpr double PopUpDelay = 0.2;
    UINewItem::Append(RewardGranter::Grant(bag.Rewards, GiftBagSource));
    StoredList& bought = LocalUser::Current.HasBuyNewGiftBags;
    const auto place = static_cast<size_t>(bag.Id);
    // From here on HasBought is true. The rewards, this count and the end of the payment all come
    // before the upload, so that the uploaded data holds them.
    bought.Set(place, bought[place] + 1);
    if (!bag.IsForVideos()) ForgetPayment(bag.PayIndex);
    BackEnd::Current().UploadUserData();
    // Asked now and not after the delay, when another payment may have begun.
    const bool isLate = PaymentManager::GetInstance().IsLate();
    Timer::AddDelayFunc(PopUpDelay, engine::Free([callback, isLate] { UINewItem::ShowItems(callback, isLate); }));
    GameAudio::PlaySound("Purchase");
    GA::LogEvent(EventOf(static_cast<PopPos>(bag.PopPosition), bag.IsForVideos() ? "Watch" : "Buy", bag), bag.Price);
}

// Empty when nothing is stored or the row can't be read. ReadPack checks the id again and makes
// the rewards from the text.
std::optional<CloudGiftBag> GiftBagManager::PackInPayment() {
    std::optional<CloudGiftBag> bag;
    if (!s_inPayment->empty())
        engine::Guard("gift pack in payment", [&] { bag = ReadPack(engine::ParseJson(s_inPayment.Get())); });
    return bag;
}

void GiftBagManager::ForgetPayment(int payIndex) {
    // The stored row goes only if it is for this product: with 5 in payment, a failure of 7 leaves
    // it alone.
    if (const std::optional<CloudGiftBag> bag = PackInPayment(); bag && bag->PayIndex == payIndex) s_inPayment = "";
}

void GiftBagManager::ExpectPayment(int payIndex) {
    PaymentManager::GetInstance().RegisterDefaultCallBack(payIndex, Tied([this, payIndex] { GrantPaid(payIndex); }));
}

// The pack that the payment was begun for comes first, then an offer that uses the same product,
// and last the store's own bags. The order matters, because the product alone doesn't tell which
// pack was meant. Packs already bought are passed over, and the empty callback means that nobody
// waits.
void GiftBagManager::GrantPaid(int payIndex) {
    const std::optional<CloudGiftBag> paid = PackInPayment();
    if (paid && paid->PayIndex == payIndex && !HasBought(*paid)) return ProcessBuyGiftBag(*paid, {});
    for (const CloudGiftBag* bag : m_currentGiftBags)
        if (bag != nullptr && bag->PayIndex == payIndex && !HasBought(*bag)) return ProcessBuyGiftBag(*bag, {});
    UIStore::GrantPaidBag(payIndex);
}

int GiftBagManager::WatchCount() const {
    // A drawn pack has a stored count from 0 up, so -1 shows that the key is missing.
    return CurrentGift() == nullptr ? 0 : DB::GetInt(GiftKeys::VideoCount.Of(m_currentPopPos), -1);
}

engine::TimeSpan GiftBagManager::AdsCDTime() const {
    const CloudGiftBag* bag = CurrentGift();
    const engine::DateTime now = GlobalVars::TimeNow();
    // A video of the future was watched while the clock was ahead.
    if (bag == nullptr || bag->watchAdsTime == engine::DateTime{} || bag->watchAdsTime > now) return {};
    // For packs with videos, Price is the wait in minutes. With 30, and a video 10 minutes ago, 20
    // minutes are left; after 40 minutes the answer is -10.
    return bag->watchAdsTime.AddMinutes(bag->Price) - now;
}

/*
 * Turns a table of packs into offers, one for each occasion at most, and keeps them in the local
 * store so that they outlive a restart. The rows become GiftBags, and m_currentGiftBags points
 * into that vector, so the pointers must be cleared whenever the vector is refilled. PopGift shows
 * the running offer again or draws a new pack at random, and notes the occasion in
 * m_currentPopPos. Update looks at that occasion alone and ends its offer when the hours are over.
 * The table has to be taken before stored offers can be restored, since they are found by pack id.
 */
#include "rewards/GiftBagManager.h"

#include <algorithm>

#include "cloud/CloudBucket.h"
#include "cloud/CloudObject.h"
#include "core/BackEnd.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PastMoment.h"
#include "core/ResourceManager.h"
#include "core/ServerFlag.h"
#include "economy/EconomyEvents.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "rewards/GiftKeys.h"

namespace {

using PopPos = GiftBagManager::PopPos;

// The occasions that have stored keys; None and Max are left out because no offer is stored for
// them.
constexpr PopPos Positions[] = {PopPos::Login, PopPos::GameToMap, PopPos::GameFail, PopPos::CloseUI};

// The names are found by the number of the occasion, so their order must follow PopPos. Max has no
// name and would read past the end.
std::string_view NameOf(PopPos popPos) {
    constexpr std::string_view Names[] = {"None", "Login", "GameToMap", "GameFail", "CloseUI"};
    return Names[static_cast<size_t>(popPos)];
}

// Update sets this flag. It hangs on the pack's id and isn't among the keys that RemoveKeys
// deletes, so a newer table with the same id doesn't bring the pack back.
bool IsRetired(const CloudGiftBag& bag) {
    return DB::GetInt(GiftKeys::PopLimit + std::to_string(bag.Id)) > 0;
}

}  // namespace

// A payment may have been begun in an earlier run. Its product is registered here, before a table
// is there, so that it can still be granted from the stored row.
GiftBagManager::GiftBagManager() {
    if (const std::optional<CloudGiftBag> bag = PackInPayment()) ExpectPayment(bag->PayIndex);
    EconomyEvents::PaymentFailed.Add(Tied([](int payIndex) { ForgetPayment(payIndex); }));
}

bool GiftBagManager::Active() {
    return GameEnviroment::Instance().OpenGift && ServerFlag::Instance().GetIntFlag("OpenGift") == 1;
}

// An answer without content goes through ApplyTable as an empty table of version 0, which drops
// the stored offers because their packs are no longer found.
void GiftBagManager::Init() {
    const auto take = [this](const CloudObjects& objects, const CloudRequestState& state) {
        if (!state.ResponseSuccess) {
            // After a failed download the packs go, but the stored keys stay, so the offers can
            // return with the next table that arrives.
            TakePacks(engine::Json::array());
            engine::Log::Info("下载礼包配置失败");
            GA::LogEvent("NewGiftBag:DownLoadFaile");
        } else if (objects.empty() || !objects[0]->Has("Content")) {
            ApplyTable(engine::Json::array(), 0);
        } else {
            ApplyTable(objects[0]->Item("Content"), objects[0]->Get<int64_t>("Version"));
        }
    };
    CloudBucket("NewGiftBags").Query(CloudQuery(), Tied(take));
}

void GiftBagManager::ApplyTable(const engine::Json& content, int64_t version) {
    TakePacks(content);
    StartCacheImg();
    // Version 0 is never newer. With 3 stored, a table of version 4 ends the offers and stores 4,
    // while another table of version 3 restores them.
    const bool isNewer = version >= 1 && Stored<int64_t>(GiftKeys::Version) < version;
    if (GlobalVars::VersionUp || isNewer) {
        RemovePopGift();
        if (version >= 1) DB::SetLong(GiftKeys::Version, version);
    } else {
        // After a newer table this step is left out, and no pack is current, because TakePacks has
        // already emptied the places.
        for (const PopPos popPos : Positions) RestorePosition(popPos, false);
    }
    Update();
}

void GiftBagManager::LocalInit() {
    const std::string text = ResourceManager::LoadTextFile("NewGiftBag");
    if (!GameEnviroment::Instance().OpenGift || text.empty()) return;
    TakePacks(engine::ParseJson(text));
    // Offers whose time is over are kept here too, unlike in ApplyTable, and no version is
    // compared or stored.
    for (const PopPos popPos : Positions) RestorePosition(popPos, true);
    StartCacheImg();
}

void GiftBagManager::TakePacks(const engine::Json& content) {
    // This comes first, because the places point into GiftBags and would dangle after the clear.
    m_currentGiftBags = {};
    GiftBags.clear();
    const engine::Json rows = content.is_string() ? engine::ParseJson(content.get<std::string>()) : content;
    // Each row has a guard of its own, and a row that ReadPack rejects isn't added.
    for (const engine::Json& row : rows)
        engine::Guard("a row of NewGiftBag", [&] { GiftBags.push_back(ReadPack(row)); });
    for (const CloudGiftBag& bag : GiftBags)
        if (!bag.IsForVideos()) ExpectPayment(bag.PayIndex);
}

CloudGiftBag GiftBagManager::ReadPack(const engine::Json& row) {
    CloudGiftBag bag = engine::ReadRecord<CloudGiftBag>(row);
    // The id is also the pack's place in HasBuyNewGiftBags, so it must lie from 0 to BagCount - 1;
    // HasBought relies on this and doesn't check again.
    if (bag.Id < 0 || bag.Id >= LocalUser::BagCount)
        throw engine::Error("there is no place for the gift pack " + std::to_string(bag.Id));
    // The rewards are made from the text, so a row that was stored for a payment needs only
    // Content to get them back.
    bag.Rewards = CapsConfig::TranslateStrToRewards(bag.Content);
    return bag;
}

void GiftBagManager::RestorePosition(PopPos popPos, bool evenIfOver) {
    if (!DB::HasKey(GiftKeys::Id.Of(popPos))) return;
    const auto bag = std::ranges::find(GiftBags, DB::GetInt(GiftKeys::Id.Of(popPos)), &CloudGiftBag::Id);
    // The pack may be missing from the new table or have been retired since it was drawn; then its
    // keys are of no more use.
    if (bag == GiftBags.end() || IsRetired(*bag)) return RemoveKeys(popPos);
    Stored<engine::DateTime> start(GiftKeys::StartTime.Of(popPos));
    // A start that lies ahead of the clock would make the offer last longer than its hours.
    KeepInPast(start, GlobalVars::TimeNow());
    bag->activeTime = start;
    bag->popCount = DB::GetInt(GiftKeys::PopCount.Of(popPos));
    bag->watchAdsTime = Stored<engine::DateTime>(GiftKeys::VideoTime.Of(popPos));
    // The place is filled before the time is checked, because GetLeftCDTime reads the pack from
    // there.
    m_currentGiftBags[static_cast<size_t>(popPos)] = &*bag;
    // With a Duration of 24 and a CD of 12, an offer begun 30 hours ago has 6 hours left and
    // stays; one begun 40 hours ago is removed.
    if (evenIfOver || GetLeftCDTime(popPos) > engine::TimeSpan{}) return;
    RemoveKeys(popPos);
    m_currentGiftBags[static_cast<size_t>(popPos)] = nullptr;
}

void GiftBagManager::RemovePopGift() {
    for (const PopPos popPos : Positions) RemoveKeys(popPos);
}
void GiftBagManager::RemoveKeys(PopPos popPos) {
    for (const GiftKeys::Prefix& key : GiftKeys::OfPosition) DB::DeleteKey(key.Of(popPos));
}

bool GiftBagManager::HasBought(const CloudGiftBag& bag) {
    return LocalUser::Current.HasBuyNewGiftBags[static_cast<size_t>(bag.Id)] > 0;
}

bool GiftBagManager::CheckCanPop(PopPos popPos) const {
    const CloudGiftBag* bag = GetCurrent(popPos);
    return bag != nullptr && !HasBought(*bag);
}

engine::TimeSpan GiftBagManager::GetLeftActiveTime(PopPos popPos) const {
    const CloudGiftBag* bag = GetCurrent(popPos);
    return bag == nullptr ? engine::TimeSpan{} : bag->activeTime.AddHours(bag->Duration) - GlobalVars::TimeNow();
}
// The CD follows the active hours. Thirty hours after the start, with a Duration of 24 and a CD of
// 12, the active time is -6 hours and this one 6.
engine::TimeSpan GiftBagManager::GetLeftCDTime(PopPos popPos) const {
    const CloudGiftBag* bag = GetCurrent(popPos);
    return bag == nullptr ? engine::TimeSpan{}
                          : bag->activeTime.AddHours(bag->Duration + bag->CD) - GlobalVars::TimeNow();
}

void GiftBagManager::PopGift(PopPos popPos, const engine::Call& uicallback, bool fromHud) {
    if (GiftBags.empty() || BackEnd::Current().CurrLoginState() != KiiLoginState::LoginSuccess) return;
    // A pack in its CD still counts as on offer here, so no other is drawn for the occasion until
    // that has run out as well.
    const bool isOnOffer = GetCurrent(popPos) != nullptr && GetLeftCDTime(popPos) > engine::TimeSpan{};
    // Both ways set m_currentPopPos when they answer true, so CurrentGift isn't null below.
    if (!(isOnOffer ? ShowAgain(popPos, fromHud) : Draw(popPos))) return;
    GA::LogEvent(EventOf(popPos, "ShowGift_Pop", *CurrentGift()));
    LoadCacheImg(uicallback);
}

bool GiftBagManager::ShowAgain(PopPos popPos, bool fromHud) {
    // The caller has made sure that the occasion has a pack.
    CloudGiftBag& bag = *GetCurrent(popPos);
    // Draw has counted the first showing already: with a UIPopCount of 3 the pack comes by itself
    // two more times. A tap of the player is neither limited nor counted.
    if (!fromHud && bag.uiPopCount >= bag.UIPopCount) return false;
    if (!fromHud) ++bag.uiPopCount;
    if (HasBought(bag)) return false;
    m_currentPopPos = popPos;
    return true;
}

// What can't be paid for isn't offered.
bool GiftBagManager::Draw(PopPos popPos) {
    // The pointers hold because nothing changes GiftBags during the draw.
    std::vector<CloudGiftBag*> candidates;
    for (CloudGiftBag& bag : GiftBags)
        if (bag.PopPosition == static_cast<int>(popPos) && bag.Active && !bag.StoreGift && !IsRetired(bag) &&
            !HasBought(bag) && (bag.IsForVideos() || PaymentManager::GetInstance().CanPay()) &&
            MatchCondition(bag, false))
            candidates.push_back(&bag);
    // A reference to the place itself, so that setting it changes the offer of the occasion.
    CloudGiftBag*& current = m_currentGiftBags[static_cast<size_t>(popPos)];
    if (candidates.empty()) {
        current = nullptr;
        m_currentPopPos = PopPos::None;
        GA::LogEvent({"NewGiftBag:", NameOf(popPos), ":UnSetPops"});
        ReplaceByAd();
        return false;
    }
    m_currentPopPos = popPos;
    current = candidates[static_cast<size_t>(GlobalVars::Seed.Next(0, static_cast<int>(candidates.size())))];
    // This counts how often the pack was drawn, which Update compares with PopMaxcount; the next
    // line counts how often it was shown.
    ++current->popCount;
    ++current->uiPopCount;
    current->activeTime = GlobalVars::TimeNow();
    // An empty time lets the first video be watched at once, see AdsCDTime.
    current->watchAdsTime = {};
    StoreOffer(popPos, *current);
    return true;
}

// Writes what RestorePosition reads. The video count is set to 0 explicitly, since WatchCount
// answers -1 where the key is missing.
void GiftBagManager::StoreOffer(PopPos popPos, const CloudGiftBag& bag) const {
    DB::SetInt(GiftKeys::PopCount.Of(popPos), bag.popCount);
    DB::SetInt(GiftKeys::Id.Of(popPos), bag.Id);
    DB::SetLong(GiftKeys::StartTime.Of(popPos), bag.activeTime.Ticks);
    DB::SetLong(GiftKeys::VideoTime.Of(popPos), bag.watchAdsTime.Ticks);
    DB::SetInt(GiftKeys::VideoCount.Of(popPos), 0);
}

// Players who spend little see an advertisement where no pack is meant for them.
void GiftBagManager::ReplaceByAd() const {
    constexpr int Miser = 0, FirstStage = 41;
    const LocalUser& user = LocalUser::Current;
    // Both must hold: pay level 0 and at least 41 stages available. At 40 nothing is shown.
    if (user.GetPayLevel() != Miser || user.StageAvailableCount < FirstStage) return;
    if (GlobalVars::Ads().ShowInsertAD(true, GameEnviroment::Instance().GetAdsId(PlacementID::discount)))
        GA::LogEvent("Ads:GiftBag Replace");
}

// A pack that was drawn often enough without being bought is never offered again.
void GiftBagManager::Update() {
    const CloudGiftBag* bag = CurrentGift();
    if (bag == nullptr || GetLeftActiveTime(m_currentPopPos) > engine::TimeSpan{}) return;
    // A pack that was bought, or may be drawn again, keeps its place until the CD is over, so that
    // nothing else is drawn meanwhile. With a PopMaxcount of 3, the third draw that ends unbought
    // is retired at once, without waiting for the CD.
    if (bag->popCount != bag->PopMaxcount || HasBought(*bag)) {
        if (GetLeftCDTime(m_currentPopPos) > engine::TimeSpan{}) return;
        RemoveKeys(m_currentPopPos);
    } else {
        // The keys of the occasion are left behind here; RestorePosition removes them when it
        // finds the pack retired.
        DB::SetInt(GiftKeys::PopLimit + std::to_string(bag->Id), 1);
        GA::LogEvent(EventOf(m_currentPopPos, "PopLimitNotBuy", *bag));
    }
    m_currentGiftBags[static_cast<size_t>(m_currentPopPos)] = nullptr;
}

// The running log-in offer comes first, then the packs that Draw passes over because they belong
// to the store. The pointers hold until the next table is taken.
std::vector<const CloudGiftBag*> GiftBagManager::GetStoreGifts() const {
    std::vector<const CloudGiftBag*> gifts;
    if (CheckCanPop(PopPos::Login) && GetLeftActiveTime(PopPos::Login) > engine::TimeSpan{})
        gifts.push_back(GetCurrent(PopPos::Login));
    for (const CloudGiftBag& bag : GiftBags)
        if (bag.StoreGift && !HasBought(bag)) gifts.push_back(&bag);
    return gifts;
}

std::string GiftBagManager::EventOf(PopPos popPos, const char* event, const CloudGiftBag& bag) {
    return "NewGiftBag:" + std::string(NameOf(popPos)) + ":" + event + "_" + bag.GaKey + "_" + std::to_string(bag.Id);
}

/*
 * Keeps full-screen ads from a player with a bought or a two-day removal, and spaces the ads that
 * others get. The stored RemoveADS is read into m_hasRemoveAd at construction, at Init and when
 * the player record is replaced. LastTime is shared by videos and full-screen ads, so showing
 * either one delays the next full-screen ad. NoAds writes the same stored value and keeps no copy.
 */
#include "ads/AdsAdapter.h"

#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "rewards/DailyTasksManager.h"

namespace {

// Whoever has paid keeps the removal. Answers whether something has changed.
bool StoreRemoval(bool removed) {
    constexpr float HasPaid = 0.5f;
    Stored<int>& stored = LocalUser::Current.RemoveADS;
    // Setting needs a stored 0, and taking back needs purchases under 0.5 in total. A call that
    // changes nothing returns before the upload.
    const bool isNew = removed ? stored == 0 : stored >= 1 && PaymentManager::PurchaseInTotal < HasPaid;
    if (!isNew) return false;
    stored = removed ? 1 : 0;
    BackEnd::Current().UploadUserData();
    return true;
}

}  // namespace

void NoAds::SetHasBuyRemoveAds(bool removed) {
    StoreRemoval(removed);
}

AdsAdapter::AdsAdapter() {
    ReadRemoval();
    PlayerRecord::WasReplaced.Add(Tied([this] { ReadRemoval(); }));
}

void AdsAdapter::ReadRemoval() {
    m_hasRemoveAd = LocalUser::Current.RemoveADS > 0;
}

void AdsAdapter::Init() {
    ReadRemoval();
    if (IsRemoveAdByAds()) hasRemovedAdByWatchvideo = true;
    engine::Log::Info(std::string("------------ADRemove = ") + (m_hasRemoveAd ? "True" : "False"));
}

bool AdsAdapter::IsRemoveAdByAds() {
    constexpr double Hours = 48;
    const Stored<engine::DateTime> start{"RemoveADbyAD"};
    const double passed = (GlobalVars::TimeNow() - start.Get()).TotalHours();
    // A start 47 hours ago still counts, one 48 hours ago doesn't. A start in the future gives a
    // negative number and doesn't count.
    return passed > 0 && passed < Hours;
}

void AdsAdapter::SetHasBuyRemoveAds(bool removed) {
    if (StoreRemoval(removed) && removed) HideBanner();
    m_hasRemoveAd = removed;
}

void AdsAdapter::ShowVideo(engine::Call, const std::string&) {
    LastTime = engine::Time::SinceStart();
    DailyTasksManager::CheckTask(DailyTask::WatchVideo3Times);
}

// An attempt that finds no ad starts the time anew, too.
bool AdsAdapter::ShowInsertAD(bool withInterval, const std::string& id) {
    constexpr double Shortest = 10;
    if (HasBuyRemoveAds()) return false;
    engine::Log::Info("show ad");
    const double now = engine::Time::SinceStart();
    const double interval = GameEnviroment::Instance().TestAD ? 0 : GlobalVars::ShowFullScreenADInterval;
    // With the interval, a LastTime of 0 lets the first ad through at once. If the interval is 60
    // and LastTime 100, an ad at 150 is refused and one at 161 is due.
    const bool isDue = withInterval ? LastTime == 0 || now - LastTime > interval : now - LastTime > Shortest;
    if (!isDue) {
        GA::LogEvent("Ads:FullScreenAdIntervalFailed");
        return false;
    }
    LastTime = now;
    engine::Log::Info("ShowInsertAD");
    if (IsInsertADReady(id)) return ShowInsertAD(id);
    GA::LogEvent("Ads:FullScreenAdNotReady");
    return false;
}

/*
 * Shows one covering ad at a time and follows it from request to reward. Show notes the ad under
 * its platform and type, starts the standstill and calls the layer; the replies then come back
 * through TakeReplies to AdCallback, which passes them to the handlers. Callbacks aren't run by
 * the handlers but gathered in m_due, and Settle runs them later. An ad that doesn't come ends in
 * GiveUp, and one that goes without a word ends in OnClosed, both by way of m_standstill.
 */
#include "ads/ShownAd.h"

#include <algorithm>

#include "ads/AdReports.h"
#include "core/CrashTracker.h"
#include "core/EnumHelper.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"

namespace {

std::string Name(AdPlatform platform) {
    return std::string(NameOf(platform));
}
std::string Name(AdType type) {
    return std::string(NameOf(type));
}

}  // namespace

ShownAd::ShownAd(AdNetworks& networks, AdPlacements& placements)
    : m_networks(networks),
      m_placements(placements),
      m_standstill({.Step = [this] { TakeReplies(); },
                    .NothingCame = [this] { GiveUp(); },
                    .AdHasGone = [this] { OnClosed(m_current, engine::Time::RealTime()); }}) {}

bool ShownAd::ShowInterstitialAd(const std::string& id, engine::Call callback) {
    return Show(AdType::Insert, id, std::move(callback));
}
bool ShownAd::ShowVideoAd(const std::string& id, engine::Call callback) {
    return Show(AdType::Video, id, std::move(callback));
}

bool ShownAd::Show(AdType type, const std::string& id, engine::Call callback) {
    // A busy state is treated like having no network: the result is false and the callback is
    // dropped.
    const AdNetwork* network = IsBusy() ? nullptr : m_placements.GetPriority(type, id);
    engine::Log::Info("show " + Name(network == nullptr ? AdPlatform::none : network->Platform) + " " + Name(type));
    if (network == nullptr) return false;
    CrashTracker::Track(type == AdType::Insert ? "InsertShow" : "VideoShow");
    m_current = {network->Platform, type};
    Ad& ad = m_ads[m_current];
    // The id of the placement found is kept, not the one asked for, which may be empty, because
    // replies are matched against it. LastErrorTime outlives the single ad. All this has to be in
    // place before the layer is called, or the replies would match nothing.
    ad = {.Id = m_placements.Find(network->Platform, type, id)->Id,
          .Callback = std::move(callback),
          .LastErrorTime = ad.LastErrorTime};
    m_standstill.Begin();
    if (type == AdType::Insert)
        AdLayer::Current().ShowInterstitial(Name(network->Platform), ad.Id);
    else
        AdLayer::Current().ShowRewardVideo(Name(network->Platform), ad.Id);
    return true;
}

void ShownAd::ShowNativeAd() {
    const AdNetwork* network = m_placements.GetPriority(AdType::Native, "");
    if (network != nullptr) AdLayer::Current().ShowNative(Name(network->Platform));
}

void ShownAd::HideBannerAd() const {
    for (const auto& network : m_networks.All()) AdLayer::Current().HideBanner(Name(network->Platform));
}
void ShownAd::HideNativeAd() const {
    for (const auto& network : m_networks.All()) AdLayer::Current().HideNative(Name(network->Platform));
}

bool ShownAd::TestAD(AdPlatform platform, AdType type) {
    if (IsBusy()) return false;
    // A first call for an ad that isn't loaded only starts the loading; a later one can show it.
    if (!m_placements.FindState(platform, type, AdState::Loaded, "")) {
        m_placements.LoadAd(platform, type);
        return false;
    }
    AdLayer& layer = AdLayer::Current();
    if (type == AdType::Banner) layer.ShowBanner(Name(platform));
    if (type == AdType::Native) layer.ShowNative(Name(platform));
    // Banners and native ads don't halt the game, so they start no standstill and leave m_current
    // alone.
    if (type == AdType::Banner || type == AdType::Native) return true;
    m_current = {platform, type};
    m_ads[m_current] = {.Id = m_placements.Find(platform, type, "")->Id};
    m_standstill.Begin();
    type == AdType::Insert ? layer.ShowInterstitial(Name(platform)) : layer.ShowRewardVideo(Name(platform));
    return true;
}

void ShownAd::TakeReplies() {
    // Comes first, so that what the layer produces in this step is handled in the same call.
    AdLayer::Current().Update();
    for (const AdLayer::Reply& reply : AdLayer::TakeReplies())
        engine::Guard(reply.Text.c_str(), [&] {
            if (reply.IsOfInit)
                m_networks.InitCallback(reply.Text);
            else
                AdCallback(reply);
        });
}

void ShownAd::AdCallback(const AdLayer::Reply& reply) {
    using Codes = AdLayer::Codes;
    engine::Log::Info(reply.Text);
    std::string_view left = reply.Text;
    // "admob|2|code|id" gives the platform, the number of the type and the code; whatever is left
    // is the id.
    const std::string_view name = engine::TakePart(left, '|'), number = engine::TakePart(left, '|'),
                           code = engine::TakePart(left, '|');
    const std::string id(left);
    const std::optional<AdPlatform> platform = EnumHelper::GetEnum<AdPlatform>(name);
    const std::optional<int> typeNumber = engine::ParseNumber<int>(number);
    if (!platform || !typeNumber || m_networks.Find(*platform) == nullptr)
        return engine::Log::Error(reply.Text + "   is of no network of this game");
    const Key key{*platform, static_cast<AdType>(*typeNumber)};
    if (!m_placements.Has(key.first, key.second)) return;
    // Loaded and Error concern a placement, not the ad on show, so they are handled before the id
    // is compared with that ad's.
    if (code == Codes::Loaded) return OnLoaded(key, id);
    if (code == Codes::Error) return OnError(key, id);
    // Of an ad that is neither there nor expected.
    if (id.empty() || m_ads[key].Id != id) return;
    if (code == Codes::Clicked) OnClicked(key);
    if (code == Codes::Played) OnPlayed(key, reply.Time);
    if (code == Codes::Closed) OnClosed(key, reply.Time);
    if (code == Codes::Rewarded) OnRewarded(key);
}

void ShownAd::OnLoaded(Key key, const std::string& id) {
    // A loaded ad proves that the network is running, even if its own report of that hasn't come.
    // The rules use their configured numbers only from then on.
    m_networks.Find(key.first)->HasInited = true;
    AdPlacements::Placement* placement = m_placements.Find(key.first, key.second, id);
    if (placement == nullptr) return;
    placement->State = AdState::Loaded;
    placement->Errors = 0;
}

void ShownAd::OnError(Key key, const std::string& id) {
    if (AdPlacements::Placement* placement = m_placements.Find(key.first, key.second, id)) {
        placement->State = AdState::Error;
        // Counts failures in a row, as OnLoaded sets it back to 0.
        ++placement->Errors;
    }
    AdReports::Error(Name(key.first), key.second, m_ads[key].LastErrorTime);
}

void ShownAd::OnClicked(Key key) {
    AdReports::Design(Name(key.first) + ":Clicked_" + Name(key.second));
    AdReports::Clicked(key.second);
}

// Also one that the player doesn't wait for any more.
void ShownAd::OnPlayed(Key key, double time) {
    Ad& ad = m_ads[key];
    // A late ad may differ from the one asked for last, so the standstill and its AdHasGone have
    // to be about this one.
    m_current = key;
    m_standstill.Cover();
    ad.Start = time;
    ad.StartOnGameClock = Timer::GetSysTimeSinceStartUp();
    ad.IsRewarded = false;
    // A full-screen ad owes its callback as soon as it begins; a video's stays with the ad until
    // PayReward decides. The exchange empties the entry, so the callback can't be queued twice.
    if (key.second == AdType::Insert) m_due.push_back(std::exchange(ad.Callback, {}));
    AdReports::Design(Name(key.first) + ":Played_" + Name(key.second));
    AdReports::Played(key.second);
}

void ShownAd::OnRewarded(Key key) {
    AdReports::Design(Name(key.first) + ":Reward_" + Name(key.second));
    m_ads[key].IsRewarded = true;
}

void ShownAd::OnClosed(Key key, double time) {
    // What is told of it later is about no ad.
    const Ad ad = std::exchange(m_ads[key], {.LastErrorTime = m_ads[key].LastErrorTime});
    // If a different ad is current, its standstill goes on.
    if (key == m_current) m_standstill.End();
    m_hasEnded = true;
    // Counted at the end, so an ad that never came uses up none of the daily shows and starts no
    // pause.
    CountShow(key, ad.Id);
    if (key.second == AdType::Video) PayReward(ad, time);
    if (AdPlacements::Placement* placement = m_placements.Find(key.first, key.second, ad.Id))
        placement->State = AdState::Cancel;
    AdReports::Design(Name(key.first) + ":Cancel_" + Name(key.second));
    OnCancel(key.first, key.second);
    CrashTracker::Track("ReLoad");
    m_placements.LoadAd(key.first, key.second);
    CrashTracker::Track("ReLoadEnd");
}

void ShownAd::CountShow(Key key, const std::string& id) const {
    SDKRule& network = *m_networks.Find(key.first)->Rule;
    network.ReducePopCount(key.second);
    network.SetPopTime(key.second);
    network.Dump();
    const AdPlacements::Placement* placement = m_placements.Find(key.first, key.second, id);
    if (placement == nullptr) return;
    placement->Rule->SetPopTime();
    placement->Rule->ReducePopCount();
    placement->Rule->Dump();
}

void ShownAd::PayReward(const Ad& ad, double time) {
    constexpr double LongEnough = 15, Long = 20;
    const double now = Timer::GetSysTimeSinceStartUp();
    // Takes the longer of two measures, the game clock and the times of the replies, so a clock
    // that stood still during the ad doesn't cost the player the reward.
    const double seen = std::max(now - ad.StartOnGameClock, ad.Start ? time - *ad.Start : 0);
    // Either proof will do. Twelve seconds pay only if the network reported the reward, sixteen
    // pay without it. An ad that never reported its beginning pays nothing.
    if (ad.Start && (seen >= LongEnough || ad.IsRewarded) && ad.Callback) {
        m_due.push_back(ad.Callback);
        AdReports::Watched();
    } else if (seen > Long) {
        AdReports::WatchedForNothing();
    }
}

// The next question loads another one.
void ShownAd::GiveUp() {
    m_hasEnded = true;
    // The entry in m_ads stays with its callback, so if the ad does begin later, its replies still
    // match and a video can still be paid.
    if (AdPlacements::Placement* placement = m_placements.Find(m_current.first, m_current.second, m_ads[m_current].Id))
        placement->State = AdState::Error;
    if (m_current.second == AdType::Video) NoVideoCame();
}

bool ShownAd::Settle() {
    // The list is emptied before the calls run, so one that shows another ad adds to a fresh list
    // and not to the one being walked.
    for (const engine::Call& call : std::exchange(m_due, {})) engine::Guard("after an ad", call);
    return std::exchange(m_hasEnded, false);
}

/*
 * Holds the placements of each network with their load state and rule, and answers which network
 * can show an ad now. SetAdvertisementId fills the lists and needs the network registered before.
 * The queries walk the networks in the order of AdNetworks, consult the placement's rule, and
 * start a load through LoadAd where the ad isn't ready, so asking has side effects. LoadAd marks a
 * placement as requested before it calls the ad layer, and IsWaiting keeps it from being asked for
 * again too soon. Describe gives the registered ids to the ad layer as JSON.
 */
#include "ads/AdPlacements.h"

#include <algorithm>

#include "ads/AdLayer.h"
#include "ads/AdReports.h"
#include "core/GlobalVars.h"
#include "core/ServerFlag.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Json.h"

namespace {

constexpr double Patience = 30;  // seconds until a load is asked for again

std::string LowerCase(std::string_view name) {
    std::string text(name);
    // The letter is taken as unsigned because tolower is undefined for negative values, which a
    // plain char may hold.
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

// The first error may have been an accident; then there is probably no connection.
bool IsWaiting(const AdPlacements::Placement& placement) {
    // After a single error the next load may follow at once; from the second in a row on it waits
    // like a request under way. Asked for at second 100, a placement is still waiting at 129 and
    // free again at 130, so a request that was never answered doesn't block it for good.
    const bool isBusy =
        placement.State == AdState::Requesting || (placement.State == AdState::Error && placement.Errors > 1);
    return isBusy && placement.RequestStartTime && engine::Time::RealTime() - *placement.RequestStartTime < Patience;
}

// Banners and natives go to the layer without their id, so several placements of such a type in a
// network lead to the same call.
void Load(const std::string& network, AdType type, const std::string& id) {
    AdLayer& layer = AdLayer::Current();
    switch (type) {
        case AdType::Insert:
            return layer.LoadInterstitial(network, id);
        case AdType::Banner:
            return layer.LoadBanner(network);
        case AdType::Video:
            return layer.LoadVideo(network, id);
        case AdType::Native:
            return layer.LoadNative(network);
    }
}

}  // namespace

const AdPlacements::OfNetwork* AdPlacements::Find(AdPlatform platform) const {
    const auto found = std::ranges::find(m_placements, platform, &OfNetwork::platform);
    return found == m_placements.end() ? nullptr : &*found;
}

// The address of the list holds until another type is registered for the same network, which may
// move the lists.
AdPlacements::List* AdPlacements::Find(AdPlatform platform, AdType type) {
    for (OfNetwork& network : m_placements)
        for (auto& [each, list] : network.types)
            if (network.platform == platform && each == type) return &list;
    return nullptr;
}

AdPlacements::Placement* AdPlacements::Find(AdPlatform platform, AdType type, const std::string& id) {
    List* list = Find(platform, type);
    if (list == nullptr) return nullptr;
    // An empty id takes the first placement. In an empty list that is also the end, so the answer
    // is null.
    const auto found = id.empty() ? list->begin() : std::ranges::find(*list, id, &Placement::Id);
    return found == list->end() ? nullptr : &*found;
}

bool AdPlacements::Has(AdPlatform platform, AdType type) const {
    const OfNetwork* network = Find(platform);
    return network != nullptr && std::ranges::count(network->types, type, &std::pair<AdType, List>::first) > 0;
}

void AdPlacements::SetAdvertisementId(AdPlatform platform, AdType type, const std::vector<std::string>& ids,
                                      bool openRule) {
    const AdNetwork* network = m_networks.Find(platform);
    // Ids for a network that SetAppId hasn't registered are dropped without a message, and so is a
    // second list for the same type.
    if (ids.empty() || network == nullptr || Has(platform, type)) return;
    if (Find(platform) == nullptr) m_placements.push_back({platform, {}});
    engine::Log::Info("sdk:" + std::string(NameOf(platform)) + " adtype:" + std::string(NameOf(type)) +
                      std::to_string(ids.size()) + "个广告id");
    List list;
    // Each rule refers to the network, not to the placement, so placements may move within their
    // vectors.
    for (const std::string& id : ids)
        list.push_back({.Id = id, .Rule = RuleFactory::CreateADSRule(*network, type, id, openRule)});
    std::ranges::find(m_placements, platform, &OfNetwork::platform)->types.emplace_back(type, std::move(list));
}

void AdPlacements::LoadAd(AdPlatform platform, AdType type) {
    List* list = Find(platform, type);
    if (list == nullptr) return;
    for (Placement& placement : *list) {
        // All placements of the type are gone through, even when the caller wanted a single id. An
        // ad that was played, clicked or cancelled is loaded anew; only a loaded or waiting one is
        // left alone.
        if (placement.State == AdState::Loaded || IsWaiting(placement)) continue;
        // State and time are set before the layer is called, so another LoadAd within the patience
        // skips this placement. Errors stays as it is, so that failures in a row add up across
        // loads.
        placement.State = AdState::Requesting;
        placement.RequestStartTime = engine::Time::RealTime();
        Load(std::string(NameOf(platform)), type, placement.Id);
    }
}

AdNetwork* AdPlacements::GetPriority(AdType type, const std::string& id) {
    // Suppose the first network has nothing loaded and the second has: the first is asked to load,
    // the second is returned if its rule agrees, and next time the first may win. A loaded ad that
    // its rule refuses is passed over without a load.
    for (AdNetwork* network : m_networks.InOrder()) {
        Placement* placement = network->HasInited ? Find(network->Platform, type, id) : nullptr;
        if (placement == nullptr) continue;
        if (placement->State != AdState::Loaded)
            LoadAd(network->Platform, type);
        else if (placement->Rule->ConditionMatch() == AdsRuleState::Success)
            return network;
    }
    return nullptr;
}

bool AdPlacements::FindState(AdType type, AdState state, const std::string& id) {
    for (const AdNetwork* network : m_networks.InOrder()) {
        Placement* placement = Find(network->Platform, type, id);
        // Here the rule comes first, so a placement that may not be shown isn't loaded either.
        // Unlike GetPriority, this doesn't ask whether the network has started.
        if (placement == nullptr || placement->Rule->ConditionMatch() != AdsRuleState::Success) continue;
        // Asking for None is never answered with true: such a placement is sent to load instead.
        // The search goes on after a load, since a later network may have the state.
        if (placement->State != AdState::None && placement->State == state) return true;
        LoadAd(network->Platform, type);
    }
    return false;
}

bool AdPlacements::FindState(AdPlatform platform, AdType type, AdState state, const std::string& id) {
    const Placement* placement = Find(platform, type, id);
    if (placement == nullptr || placement->Rule->ConditionMatch() != AdsRuleState::Success) return false;
    // Only an untouched placement is loaded here; one that failed or was played stays so. The load
    // changes the state to Requesting before the comparison below, so None isn't found here
    // either.
    if (placement->State == AdState::None) LoadAd(platform, type);
    return placement->State == state;
}

// Goes by the order of registration, not by the order in which networks are tried. The rule
// belongs to the placement; the caller only borrows it.
AdsRule* AdPlacements::GetAdsRule(const std::string& id) {
    for (OfNetwork& network : m_placements)
        for (auto& [type, list] : network.types)
            for (Placement& placement : list)
                if (id.empty() || placement.Id == id) return placement.Rule.get();
    return nullptr;
}

std::optional<std::string> AdPlacements::Describe() const {
    // None is answered only when nothing was registered. If the networks in the order have no
    // placements, the text is an empty array.
    if (m_placements.empty()) return std::nullopt;
    engine::Json networks = engine::Json::array();
    for (const AdNetwork* network : m_networks.InOrder()) {
        const OfNetwork* placements = Find(network->Platform);
        if (placements == nullptr) continue;
        engine::Json entry{{"appid", network->AppId},
                           {"appkey", network->AppKey},
                           {"sdk", LowerCase(NameOf(network->Platform))},
                           {"debug", ServerFlag::Instance().GetStringFlag("AdsDebug")},
                           {"deviceId", GlobalVars::GetDeviceDigest()}};
        for (const auto& [type, list] : placements->types) {
            engine::Json ids = engine::Json::array();
            for (const Placement& placement : list) ids.push_back(placement.Id);
            // The type's name becomes the key, so two video placements "a" and "b" give "video":
            // ["a", "b"].
            entry[LowerCase(NameOf(type))] = ids;
        }
        networks.push_back(std::move(entry));
        // Every call reports the start of each network it describes, so calling this just to look
        // at the text would count starts that didn't happen.
        AdReports::Design(std::string(NameOf(network->Platform)) + ":InitStart");
    }
    return engine::PrintJson(networks);
}

void AdPlacements::Dump() const {
    std::string text = "\n";
    // Networks that the server's order left out don't appear, even if they have placements.
    for (const AdNetwork* network : m_networks.InOrder()) {
        const OfNetwork* placements = Find(network->Platform);
        if (placements == nullptr) continue;
        text += "-------------" + std::string(NameOf(network->Platform)) + "--------------\n";
        for (const auto& [type, list] : placements->types)
            for (const Placement& placement : list)
                text += std::string(NameOf(type)) + "    " + std::string(NameOf(placement.State)) + "\n";
    }
    engine::Log::Info(text);
}

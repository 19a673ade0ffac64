/*
 * Registers the ad networks, decides the order in which they are tried, and follows their start.
 * SetAppId puts a network into the owning list and its address into the order, which
 * TakeServerOrder may later replace with a selection. InitCallback turns a text of the ad layer
 * into HasInited and raises the event that lets loading begin or asks for consent.
 */
#include "ads/AdNetworks.h"

#include <algorithm>

#include "ads/AdLayer.h"
#include "ads/AdReports.h"
#include "core/DB.h"
#include "core/EnumHelper.h"
#include "core/ServerFlag.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace {

// By its name or number.
std::optional<AdPlatform> PlatformOf(std::string_view text) {
    // A number is cast without a look at the members; one that no registered network has is passed
    // over later, when Find answers null.
    if (const std::optional<int> number = engine::ParseNumber<int>(text)) return static_cast<AdPlatform>(*number);
    return EnumHelper::GetEnum<AdPlatform>(text);
}

}  // namespace

AdNetwork* AdNetworks::Find(AdPlatform platform) const {
    const auto found = std::ranges::find(m_networks, platform, [](const auto& network) { return network->Platform; });
    return found == m_networks.end() ? nullptr : found->get();
}

void AdNetworks::SetAppId(AdPlatform platform, const std::string& appId, const std::string& appKey, bool openRule) {
    if (Find(platform) != nullptr) return;
    AdNetwork& network = *m_networks.emplace_back(std::make_unique<AdNetwork>());
    network.Platform = platform;
    network.AppId = appId;
    network.AppKey = appKey;
    // The rule builds its storage keys from the platform's name, so Platform has to be set before.
    // It also keeps a reference to the network, which holds because the list owns networks by
    // pointer and doesn't move them when it grows.
    network.Rule = RuleFactory::CreateSDKRule(network, openRule);
    m_order.push_back(&network);
}

void AdNetworks::TakeServerOrder() {
    const std::string priority = ServerFlag::Instance().GetStringFlag("AdsPriority");
    DB::SetString("Hestor_AdsPriority", priority);
    if (priority.empty()) return;
    std::vector<AdNetwork*> order;
    for (std::string_view left = priority; !left.empty();) {
        const std::string_view name = engine::TakePart(left, '-');
        if (name.empty()) continue;
        const std::optional<AdPlatform> platform = PlatformOf(name);
        // One unknown name discards the whole text. The order in use is replaced only after the
        // loop, so it stays as it was.
        if (!platform) return engine::Log::Error("hestor ads server Priority error!");
        AdNetwork* network = Find(*platform);
        // A name given twice counts at its first place, and an unregistered network is skipped. If
        // no name is left, the order becomes empty and no network is tried.
        if (network != nullptr && std::ranges::find(order, network) == order.end()) order.push_back(network);
    }
    m_order = std::move(order);
}

void AdNetworks::InitCallback(const std::string& message) {
    using Codes = AdLayer::Codes;
    engine::Log::Info(message);
    const size_t bar = message.find('|');
    // "admob|10000" splits into "admob" and "10000". Without a bar the whole text is the name and
    // the code is empty, which matches no branch below.
    const std::string name = message.substr(0, bar), code = bar == message.npos ? "" : message.substr(bar + 1);
    const std::optional<AdPlatform> platform = EnumHelper::GetEnum<AdPlatform>(name);
    AdNetwork* network = platform ? Find(*platform) : nullptr;
    if (network == nullptr) return engine::Log::Error("ads: " + message + " is of no network of this game");
    if (code == Codes::Initialized) {
        network->HasInited = true;
        AdReports::Design(name + ":InitSuccess");
        engine::Log::Info(name + " init success try load ads!");
        OnInitSuccess(*platform);
    } else if (code == Codes::InitFailed) {
        network->HasInited = false;
        engine::Log::Info(name + " init failed!");
    } else if (code == Codes::NeedsConsent) {
        // Such a network counts as started, so GetPriority already asks for its ads while the
        // consent may still be open.
        network->HasInited = true;
        engine::Log::Info("HestorAds " + name + " init gdpr!");
        HasConsent ? SendAcceptGdpr() : OnInitGdpr(*platform);
    }
}

void AdNetworks::SendAcceptGdpr() const {
    AdLayer::Current().AcceptGdpr();
}

/*
 * Turns JSON from the mediation service into the limits of a network and its placements. Each rule
 * owns a CaldrixConfig, which reads its JSON on the first question and keeps it. A placement
 * answers from its own numbers first, then from its network's rule, which has defaults of its own.
 * Throughout, 0 stands for a number that is missing, so the service can't set a limit to 0.
 */
#include "ads/CaldrixRules.h"

#include "ads/AdLayer.h"
#include "ads/AdNetworks.h"

namespace {

std::string DumpOf(const std::optional<engine::Json>& config) {
    return std::string("Dump Sub config null:") + (config ? "False" : "True");
}

// Failures of the service's own code end here, too.
template <typename Action>
bool Succeeds(const Action& action) {
    try {
        action();
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

engine::Json ParseObject(const std::string& text) {
    engine::Json config = engine::ParseJson(text);
    if (!config.is_object()) throw engine::JsonError("the configuration of ads is no object");
    return config;
}

int Number(const engine::Json& config, const std::string& key) {
    const auto member = config.find(key);
    int number = 0;
    // A member of the wrong type throws in JsonAs and leaves the number at 0, just like a missing
    // one.
    if (member != config.end()) Succeeds([&] { number = engine::JsonAs<int>(*member); });
    return number;
}

}  // namespace

int CaldrixConfig::GetValue(const std::string& key, const std::function<std::optional<engine::Json>()>& read) {
    if (HasFailed || !AdLayer::Current().Exists()) return 0;
    // Three outcomes: a config is kept, an exception sets HasFailed for good, and an empty
    // optional changes neither, so the next call reads again.
    if (!Values) HasFailed = !Succeeds([&] { Values = read(); });
    return Values ? Number(*Values, key) : 0;
}

CaldrixSDKRule::CaldrixSDKRule(const AdNetwork& network) : SDKRule(network) {
    Log("创建全局广告加载规则!");
}

int CaldrixSDKRule::getPopMaxcount(AdType type) {
    const int most = GetValue("maxTimes", type);
    return most == 0 ? Unlimited : most;
}
int CaldrixSDKRule::getPopSpace(AdType type) {
    return m_network.HasInited ? GetValue("cdSeconds", type) : 0;
}
int CaldrixSDKRule::getOpenStage(AdType type) {
    const int stage = m_network.HasInited ? GetValue("minLevel", type) : 0;
    return stage == 0 ? 1 : stage;
}

int CaldrixSDKRule::GetValue(const char* key, AdType type) {
    return m_config.GetValue(key, [type] {
        // Without a global entry value() throws, which GetValue turns into HasFailed. A placement
        // without an entry returns nullopt instead and may ask again.
        const engine::Json config = ParseObject(AdLayer::Current().getAbtConfig("global").value());
        const char* part = type == AdType::Insert ? "interstitial" : type == AdType::Video ? "rewardVideo" : "";
        // Where the config has no part for the type, its top level supplies the numbers.
        return config.contains(part) ? config[part] : config;
    });
}

void CaldrixSDKRule::Dump() {
    Log(DumpOf(m_config.Values));
    if (m_config.Values) Log(engine::PrintJson(*m_config.Values));
    SDKRule::Dump();
}

CaldrixAdsRule::CaldrixAdsRule(const AdNetwork& network, AdType type, const std::string& id)
    : AdsRule(network, type, id) {
    Log("创建广告加载规则!");
}

bool CaldrixAdsRule::Open() {
    if (!AdLayer::Current().Exists()) return true;
    const int open = GetValue("open");
    // GetValue has to run first, as it is what sets HasFailed. A config that can't be read leaves
    // the placement open, while one that is absent or lacks "open" keeps it closed.
    return open == 1 || (open == 0 && m_config.HasFailed);
}

int CaldrixAdsRule::ValueOr(const char* key, int beforeInit, int (SDKRule::*ofNetwork)(AdType)) {
    if (!m_network.HasInited || !AdLayer::Current().Exists()) return beforeInit;
    const int value = GetValue(key);
    // If a placement says only "maxTimes": 3, its count is 3, while its pause and its first stage
    // come from the network. The call through the member pointer is virtual, so the network's own
    // override answers.
    return value != 0 ? value : (NetworkRule().*ofNetwork)(m_adtype);
}

int CaldrixAdsRule::getPopMaxcount() {
    return ValueOr("maxTimes", 9999, &SDKRule::getPopMaxcount);
}
int CaldrixAdsRule::getPopSpace() {
    return ValueOr("cdSeconds", 30, &SDKRule::getPopSpace);
}
int CaldrixAdsRule::getOpenStage() {
    return ValueOr("minLevel", 1, &SDKRule::getOpenStage);
}
int CaldrixAdsRule::GetData(const std::string& key) {
    return m_network.HasInited ? GetValue(key) : 0;
}

int CaldrixAdsRule::GetValue(const std::string& key) {
    return m_config.GetValue(key, [this]() -> std::optional<engine::Json> {
        if (const std::optional<std::string> text = AdLayer::Current().getAbtConfig(m_adId)) return ParseObject(*text);
        Log(" 没有配置云控!");
        return std::nullopt;
    });
}

void CaldrixAdsRule::Dump() {
    Log(DumpOf(m_config.Values));
    if (m_config.Values) Log(engine::PrintJson(*m_config.Values));
    AdsRule::Dump();
}

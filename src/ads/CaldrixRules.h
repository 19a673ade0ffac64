// The limits of a network whose mediation service configures the game's ads: for the network as a whole, and for each
// placement. What a placement leaves out, its network decides.
#pragma once

#include <functional>
#include <optional>

#include "ads/AdRules.h"
#include "engine/services/Json.h"

// What the service says in the cloud, of a network or a placement. It is asked for with the first value.
struct CaldrixConfig {
    std::optional<engine::Json> Values;
    bool HasFailed = false;  // then nobody asks again

    // The number with that name, else 0. Where `read` has none, it is asked again for the next value.
    int GetValue(const std::string& key, const std::function<std::optional<engine::Json>()>& read);
};

class CaldrixSDKRule : public SDKRule {
public:
    explicit CaldrixSDKRule(const AdNetwork& network);

    int getPopMaxcount(AdType type) override;
    int getPopSpace(AdType type) override;
    int getOpenStage(AdType type) override;
    void Dump() override;

private:
    int GetValue(const char* key, AdType type);

    CaldrixConfig m_config;  // the type that was asked for first decides whose part of it is kept
};

class CaldrixAdsRule : public AdsRule {
public:
    CaldrixAdsRule(const AdNetwork& network, AdType type, const std::string& id);

    bool Open() override;
    int getPopMaxcount() override;
    int getPopSpace() override;
    int getOpenStage() override;
    int GetData(const std::string& key) override;
    void Dump() override;

private:
    int GetValue(const std::string& key);
    // The placement's number, else its network's.
    int ValueOr(const char* key, int beforeInit, int (SDKRule::*ofNetwork)(AdType));

    CaldrixConfig m_config;
};

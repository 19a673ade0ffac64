// The limits of a network whose mediation service configures the game's ads: for the network as a whole, and for each
// placement. What a placement leaves out, its network decides.
#pragma once

#include <optional>

#include "ads/AdRules.h"
#include "engine/services/Json.h"

class CaldrixSDKRule : public SDKRule {
public:
    explicit CaldrixSDKRule(const AdNetwork& network);

    int getPopMaxcount(AdType type) override;
    int getPopSpace(AdType type) override;
    int getOpenStage(AdType type) override;
    void Dump() override;

private:
    int GetValue(const char* key, AdType type);

    // Asked for once. The type that was asked for first decides whose part of it is kept.
    std::optional<engine::Json> m_config;
    bool m_errorHappen = false;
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

    std::optional<engine::Json> m_config;  // none is asked for again
    bool m_errorHappen = false;
};

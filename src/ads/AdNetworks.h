// The ad networks of the build, and the order in which they are tried: that of the build settings, until the server
// sets another.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ads/AdRules.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Event.h"

struct AdNetwork {
    AdPlatform Platform = AdPlatform::none;
    std::string AppId, AppKey;
    bool HasInited = false;  // as the ad layer has told
    std::unique_ptr<SDKRule> Rule;
};

class AdNetworks {
public:
    // The player has agreed to ads.
    static inline Stored<bool> HasConsent{LogOut::Keeps("AdsGdpr")};
    // The player's consent is needed before that network shows anything.
    engine::Event<AdPlatform> OnInitGdpr;
    // A network can load ads from now on.
    engine::Event<AdPlatform> OnInitSuccess;

    // The first registration of a network counts.
    void SetAppId(AdPlatform platform, const std::string& appId, const std::string& appKey, bool openRule);
    // Takes the server's order. Networks that it leaves out are neither started nor shown.
    void TakeServerOrder();

    // All that are registered, in the order of the build settings.
    const std::vector<std::unique_ptr<AdNetwork>>& All() const { return m_networks; }
    // In the order in which they are tried.
    const std::vector<AdNetwork*>& InOrder() const { return m_order; }
    // Null for one that isn't registered.
    AdNetwork* Find(AdPlatform platform) const;

    // What the ad layer tells of the start of a network.
    void InitCallback(const std::string& message);
    // The player has agreed.
    void SendAcceptGdpr() const;

private:
    std::vector<std::unique_ptr<AdNetwork>> m_networks;
    std::vector<AdNetwork*> m_order;
};

// The placements of each network: what is loaded for them, and whether it may be shown. Whoever asks for an ad that
// isn't there has it loaded for the next time.
#pragma once

#include <map>

#include "ads/AdNetworks.h"

class AdPlacements {
public:
    struct Placement {
        std::string Id;
        AdState State = AdState::None;
        std::optional<double> RequestStartTime = {};  // of the last load, by the machine's clock
        int Errors = 0;                               // in a row
        std::unique_ptr<AdsRule> Rule;
    };

    explicit AdPlacements(AdNetworks& networks) : m_networks(networks) {}

    // The ids of a registered network's ads. The first registration of a type counts.
    void SetAdvertisementId(AdPlatform platform, AdType type, const std::vector<std::string>& ids, bool openRule);

    // Asks for what is neither there nor on its way.
    void LoadAd(AdPlatform platform, AdType type);
    // The first network that can show the placement now; null where none can.
    AdNetwork* GetPriority(AdType type, const std::string& id);
    // Whether a network has the placement in that state, and may show it.
    bool FindState(AdType type, AdState state, const std::string& id);
    bool FindState(AdPlatform platform, AdType type, AdState state, const std::string& id);

    // The placement of that id; for an empty one, the first. Null where there is none.
    Placement* Find(AdPlatform platform, AdType type, const std::string& id);
    bool Has(AdPlatform platform, AdType type) const;
    // The first network's that has such a placement.
    AdsRule* GetAdsRule(const std::string& id);

    // What the ad layer has to know at its start: every network in order, as a JSON text. None without any placements.
    std::optional<std::string> Describe() const;
    void Dump() const;

private:
    using List = std::vector<Placement>;
    struct OfNetwork {
        AdPlatform platform;
        std::vector<std::pair<AdType, List>> types;  // as they were registered
    };

    const OfNetwork* Find(AdPlatform platform) const;
    List* Find(AdPlatform platform, AdType type);

    AdNetworks& m_networks;
    std::vector<OfNetwork> m_placements;
};

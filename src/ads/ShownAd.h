// Shows full-screen ads and videos, and follows what the ad layer tells of them. A video pays its reward once, when it
// was closed after it had earned it, and the game runs again.
#pragma once

#include <map>

#include "ads/AdLayer.h"
#include "ads/AdPlacements.h"
#include "ads/Standstill.h"

class ShownAd {
public:
    ShownAd(AdNetworks& networks, AdPlacements& placements);

    // An ad was closed that was there.
    engine::Event<AdPlatform, AdType> OnCancel;
    // A video was asked for, and none has begun.
    engine::Event<> NoVideoCame;

    // Each answers whether the ad layer was asked. The call runs when the ad begins, or is the reward.
    bool ShowInterstitialAd(const std::string& id, engine::Call callback);
    bool ShowVideoAd(const std::string& id, engine::Call callback);
    void ShowNativeAd();
    void HideBannerAd() const;
    void HideNativeAd() const;
    // Shows any ad of that network, where one is there; else it is loaded.
    bool TestAD(AdPlatform platform, AdType type);

    // An ad is there, or on its way.
    bool IsBusy() const { return m_standstill.IsOn(); }
    // Handles what the ad layer has told since the last frame. A game that stands still does it by itself.
    void TakeReplies();
    // Once the game runs again: grants what was earned. Answers whether an ad has ended.
    bool Settle();

private:
    // The last ad of a network and type.
    struct Ad {
        std::string Id = {};
        engine::Call Callback = {};
        std::optional<double> Start = {};  // of its playing, by the machine's clock
        double StartOnGameClock = 0;       // which stands while the game sleeps
        bool IsRewarded = false;
        double LastErrorTime = 0;
    };
    using Key = std::pair<AdPlatform, AdType>;

    bool Show(AdType type, const std::string& id, engine::Call callback);
    void AdCallback(const AdLayer::Reply& reply);
    void OnLoaded(Key key, const std::string& id);
    void OnError(Key key, const std::string& id);
    void OnClicked(Key key);
    void OnPlayed(Key key, double time);
    void OnClosed(Key key, double time);
    void OnRewarded(Key key);
    void PayReward(const Ad& ad, double time);
    void CountShow(Key key, const std::string& id) const;
    void GiveUp();

    AdNetworks& m_networks;
    AdPlacements& m_placements;
    Standstill m_standstill;
    std::map<Key, Ad> m_ads;
    Key m_current{};                  // the one that is there, or on its way
    std::vector<engine::Call> m_due;  // when the game runs again
    bool m_hasEnded = false;
};

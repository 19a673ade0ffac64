// All advertising of a build that names networks. Ready is what a network has loaded and may show by its rules.
#pragma once

#include "ads/AdsAdapter.h"
#include "ads/ShownAd.h"

class HestorAdapter : public AdsAdapter {
public:
    HestorAdapter();

    void Init() override;
    void Update() override;

    bool CanPlayVideo(const std::string& id = "") override;
    bool IsGiftAdAvailable(const std::string& id = "") override { return CanPlayVideo(id); }
    void ShowVideo(engine::Call callBack, const std::string& id = "") override;

    bool IsInsertADReady(const std::string& id = "") override;
    using AdsAdapter::ShowInsertAD;
    bool ShowInsertAD(const std::string& id = "") override;

    // Banners are loaded, and never shown.
    void HideBanner() override;
    bool GetNativeAdLoaded() override;
    void ShowNativeAD() override;
    void HideNativeAD() override { m_ad.HideNativeAd(); }

    std::string GetAdData(const std::string& id, const std::string& otherwise, const std::string& dataKey) override;
    // Logs what the rules say of each placement.
    void PingAD() override;
    void SendAcceptGdpr() override { m_networks.SendAcceptGdpr(); }
    void OnPause() override { AdLayer::Current().onPause(); }
    void OnResume() override { AdLayer::Current().onResume(); }
    void SDKExit() override { AdLayer::Current().onDestory(); }

    // Shows any ad of that network, where one is there; else it is loaded.
    bool TestAD(AdPlatform platform, AdType type) { return m_ad.TestAD(platform, type); }

private:
    void Register();

    AdNetworks m_networks;
    AdPlacements m_placements{m_networks};
    ShownAd m_ad{m_networks, m_placements};
    bool m_hasInited = false;
};

// The one object through which the game deals with advertising. This base answers as if there were no ads at all,
// until the ads take the role. A placement is named by GameEnviroment::GetAdsId; the empty name asks for the
// first one of its kind.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/base/Role.h"

class IAdsAdapter : public engine::Role<IAdsAdapter> {
public:
    virtual void Init() {}
    virtual void Update() {}  // once a frame

    virtual void ShowBanner(const std::string& id = "") {}
    virtual void HideBanner() {}
    virtual void SetLevel(int level) {}

    // Rewarded videos, and gift ads: the action grants the reward when the video has been watched.
    virtual bool CanPlayVideo(const std::string& id = "") { return false; }
    virtual void ShowVideo(engine::Call callBack, const std::string& id = "") {}
    virtual bool IsGiftAdAvailable(const std::string& id = "") { return false; }
    virtual void ShowGiftAd(engine::Call callBack, const std::string& id = "") {}

    // Full-screen ads. With interval: only when the last one is long enough ago. Answers whether one is shown.
    virtual bool IsInsertADReady(const std::string& id = "") { return false; }
    virtual bool ShowInsertAD(bool withInterval, const std::string& id) { return false; }
    virtual bool ShowInsertAD(const std::string& id = "") { return false; }

    virtual bool GetNativeAdLoaded() { return false; }
    virtual void ShowNativeAD() {}
    virtual void HideNativeAD() {}

    virtual void SetResumeAdOff(bool off) {}
    virtual void SetHomeShowInterstitial(bool show) {}
    virtual std::string GetAdData(const std::string& id, const std::string& otherwise, const std::string& dataKey) {
        return otherwise;
    }
    virtual void PingAD() {}
    virtual void SendAcceptGdpr() {}
    virtual void OnPause() {}
    virtual void OnResume() {}
    virtual void SDKExit() {}

    // Ads are removed, by a purchase or for watched videos. Where there are none, nothing promises to remove them.
    virtual bool HasBuyRemoveAds() { return true; }
    virtual void SetHasBuyRemoveAds(bool removed) {}

    // A full-screen ad was shown at the end of a level.
    bool HasPopAdsInGameMode = false;
    // Ads that are over, or that never came. Whoever shows a button for a video asks for the next one then.
    int EndedAds = 0;
    // Engine time of the last ad, from which the next one is spaced.
    double LastTime = 0;
};

// What holds for all ads, whatever network serves them: whoever has bought their removal sees none that fills the
// screen, and these are spaced.
#pragma once

#include "core/IAdsAdapter.h"

class AdsAdapter : public IAdsAdapter, public engine::Living {
public:
    AdsAdapter();

    void Init() override;
    void ShowVideo(engine::Call callBack, const std::string& id = "") override;
    void ShowGiftAd(engine::Call callBack, const std::string& id = "") override { ShowVideo(std::move(callBack), id); }
    using IAdsAdapter::ShowInsertAD;
    bool ShowInsertAD(bool withInterval, const std::string& id) override;

    bool HasBuyRemoveAds() override { return m_hasRemoveAd || hasRemovedAdByWatchvideo; }
    void SetHasBuyRemoveAds(bool removed) override;

private:
    void ReadRemoval();
    // Ads were removed for two days, for watched videos.
    bool IsRemoveAdByAds();

    bool m_hasRemoveAd = false, hasRemovedAdByWatchvideo = false;
};

// In a build without ads nothing promises to remove them. A removal that was bought is kept for a build that has some.
class NoAds : public IAdsAdapter {
public:
    void SetHasBuyRemoveAds(bool removed) override;
};

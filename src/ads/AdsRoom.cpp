/*
 * Settles which ad networks the build has, and from that picks the adapter that serves the game.
 * AdsRoom may rewrite the platforms in the build settings and MakeAds chooses by them, so StartAds
 * has to run before MakeAds.
 */
#include "ads/AdsRoom.h"

#include "ads/HestorAdapter.h"
#include "ads/LocalAds.h"
#include "ads/RemoveAdsOffer.h"
#include "ads/UIADVideoTip.h"
#include "ads/UIAdsBreak.h"
#include "ads/UIAdsInComming.h"
#include "ads/UIMockADS.h"
#include "ads/UIWatchVideo.h"
#include "ui/UIWindowManager.h"

namespace {

class AdsRoom : public Room {
public:
    AdsRoom() {
        GameEnviroment& build = GameEnviroment::Instance();
        if (!build.ads.empty()) {
            m_localAds = std::make_unique<LocalAds>();
            m_localAds->Take();
            build.AdsPlatform = LocalAds::Networks();
        } else if (!AdLayer::Current().Exists()) {
            // Without platforms MakeAds falls back to NoAds.
            build.ClearADParameters();
        }
        m_tip.Take();
        UIWindowManager::AddClass<UIADVideoTip>();
        UIWindowManager::AddClass<UIAdsBreak>();
        UIWindowManager::AddClass<UIAdsInComming>();
        UIWindowManager::AddClass<UIMockADS>();
        UIWindowManager::AddClass<UIWatchVideo>();
    }

private:
    std::unique_ptr<LocalAds> m_localAds;
    AskedVideoTip m_tip;
};

}  // namespace

std::unique_ptr<Room> StartAds() {
    return std::make_unique<AdsRoom>();
}

std::unique_ptr<IAdsAdapter> MakeAds() {
    std::unique_ptr<IAdsAdapter> ads;
    if (GameEnviroment::Instance().AdsPlatform.empty())
        ads = std::make_unique<NoAds>();
    else
        ads = std::make_unique<HestorAdapter>();
    // The role is taken before the offer starts, because a purchase reported to the offer goes to
    // GlobalVars::Ads().
    ads->Take();
    RemoveAdsOffer::Start();
    return ads;
}

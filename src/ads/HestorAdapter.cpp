/*
 * Joins the networks, their placements and the one ad on show into the game's ad interface. Init
 * registers the ids from the build settings, orders the networks and starts the ad layer; each
 * network that reports success then loads its ads. Update has to run regularly: it takes in the
 * replies and, once no ad is in the way, lets the waiting callbacks run. Showing goes through
 * ShownAd, readiness through AdPlacements.
 */
#include "ads/HestorAdapter.h"

#include "core/GameEnviroment.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "map/MapOffers.h"
#include "ui/InGameNoticeManager.h"

namespace {

void TellOfNoVideo() {
    constexpr float Seconds = 2.5f;
    InGameNoticeManager::Current().AddNotice(engine::Localization::Get("NoVideo"), Seconds);
}

}  // namespace

HestorAdapter::HestorAdapter() {
    m_networks.OnInitSuccess.Add(Tied([this](AdPlatform platform) {
        for (const AdType type : {AdType::Banner, AdType::Insert, AdType::Native, AdType::Video})
            m_placements.LoadAd(platform, type);
    }));
    m_networks.OnInitGdpr.Add([](AdPlatform) {
        MapOffers::PopGdprWindow();
        engine::Log::Info("HestorAds OnInitGdpr:PopGdprWindow");
    });
    // The interval is counted from the end of an ad, not only from its beginning. If one opens at
    // 100 and closes at 130, an interval of 60 holds until 190.
    m_ad.OnCancel.Add(Tied([this](AdPlatform, AdType) { LastTime = engine::Time::SinceStart(); }));
    m_ad.NoVideoCame.Add(TellOfNoVideo);
}

void HestorAdapter::Init() {
    AdsAdapter::Init();
    engine::Log::Info("Hestor Ads Start Init");
    // The flag is set before anything can go wrong below, so a second Init refreshes the removal
    // in the base class and does no more, even if the first one stopped early.
    if (std::exchange(m_hasInited, true)) return engine::Log::Error("hestor ads has inited!");
    Register();
    // Needs the networks that Register has just entered. InOrder and Describe in turn depend on
    // the order taken here.
    m_networks.TakeServerOrder();
    if (m_networks.InOrder().empty()) return engine::Log::Info("hestor ads is not open!");
    const std::optional<std::string> networks = m_placements.Describe();
    if (!networks) return engine::Log::Error("hestor ads need set advertisement id");
    engine::Log::Info("sdk count " + std::to_string(m_networks.InOrder().size()));
    AdLayer::Current().Init(*networks);
}

void HestorAdapter::Register() {
    for (const GameEnviroment::AdParameters& one : GameEnviroment::Instance().AdsPlatform) {
        m_networks.SetAppId(one.platform, one.appId, one.appKey, one.openRule);
        m_placements.SetAdvertisementId(one.platform, AdType::Insert, one.insertIds, one.openRule);
        m_placements.SetAdvertisementId(one.platform, AdType::Video, one.videoIds, one.openRule);
        m_placements.SetAdvertisementId(one.platform, AdType::Native, one.naviteIds, one.openRule);
        m_placements.SetAdvertisementId(one.platform, AdType::Banner, one.bannerIds, one.openRule);
    }
}

void HestorAdapter::Update() {
    m_ad.TakeReplies();
    // Callbacks wait while an ad is busy, so a reward isn't handed out behind the ad. EndedAds
    // also counts ads that were given up, since Settle reports those too.
    if (!m_ad.IsBusy() && m_ad.Settle()) ++EndedAds;
}

bool HestorAdapter::CanPlayVideo(const std::string& id) {
    return m_placements.FindState(AdType::Video, AdState::Loaded, id);
}

void HestorAdapter::ShowVideo(engine::Call callBack, const std::string& id) {
    if (m_ad.IsBusy()) return;
    // The base class gets an empty callback because it only notes the time and the daily task. The
    // real one goes to m_ad, which runs it if the video earns its reward.
    AdsAdapter::ShowVideo({}, id);
    if (!m_ad.ShowVideoAd(id, std::move(callBack))) TellOfNoVideo();
}

bool HestorAdapter::IsInsertADReady(const std::string& id) {
    return m_placements.FindState(AdType::Insert, AdState::Loaded, id);
}
bool HestorAdapter::ShowInsertAD(const std::string& id) {
    return m_ad.ShowInterstitialAd(id, {});
}

void HestorAdapter::HideBanner() {
    // Also reached from SetHasBuyRemoveAds, when a removal is new.
    if (!GameEnviroment::Instance().HoldingBannerInGame) m_ad.HideBannerAd();
}

bool HestorAdapter::GetNativeAdLoaded() {
    return m_placements.FindState(AdType::Native, AdState::Loaded, "");
}
void HestorAdapter::ShowNativeAD() {
    if (!HasBuyRemoveAds()) m_ad.ShowNativeAd();
}

std::string HestorAdapter::GetAdData(const std::string& id, const std::string& otherwise, const std::string& dataKey) {
    AdsRule* rule = m_placements.GetAdsRule(id);
    const int value = rule == nullptr ? 0 : rule->GetData(dataKey);
    // 0 means that the rule has no such number or that no rule exists for the id, so a configured
    // 0 yields the fallback as well.
    return value == 0 ? otherwise : std::to_string(value);
}

void HestorAdapter::PingAD() {
    const auto ping = [this](const char* kind, const std::vector<std::string>& ids) {
        for (const std::string& id : ids)
            if (AdsRule* rule = m_placements.GetAdsRule(id))
                engine::Log::Info(kind + id + " " + std::string(NameOf(rule->ConditionMatch())));
    };
    for (const GameEnviroment::AdParameters& network : GameEnviroment::Instance().AdsPlatform) {
        ping("Ping InsertAd:", network.insertIds);
        ping("Ping VideoAd:", network.videoIds);
    }
}

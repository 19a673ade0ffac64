/*
 * Plays the part of an ad layer with two invented networks, and answers in the same text replies
 * as a real one. Loads and shows are only noted with a time, and Update carries them out when that
 * time has come. One ad at a time lives in m_ad, from Show until its window is gone. Next chooses
 * the fate of the ads, so tests can bring about late, silent or failing ones.
 */
#include "ads/LocalAds.h"

#include <algorithm>
#include <cmath>

#include "ads/UIMockADS.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "ui/UIWindowManager.h"

namespace {

// The type's number as it stands in a reply, such as "admob|2". ShownAd casts it to AdType, so
// these have to agree with that enum.
constexpr const char *Insert = "|0", *Video = "|2";

double Now() {
    return engine::Time::RealTime();
}

UIMockADS& TheWindow() {
    return *UIWindowManager::Singleton->GetUIWindow<UIMockADS>();
}

void TellAll(const char* code) {
    for (const GameEnviroment::AdParameters& network : LocalAds::Networks())
        AdLayer::InitCallback(std::string(NameOf(network.platform)) + "|" + code);
}

}  // namespace

std::vector<GameEnviroment::AdParameters> LocalAds::Networks() {
    GameEnviroment::AdParameters first{.platform = AdPlatform::caldrix, .openRule = true};
    // Runs until a number has no name, so the values of PlacementID have to follow one another
    // from 0. The one named discount lands in both lists.
    for (int placement = 0; !NameOf(static_cast<PlacementID>(placement)).empty(); ++placement) {
        const std::string name(NameOf(static_cast<PlacementID>(placement)));
        if (placement <= static_cast<int>(PlacementID::discount)) first.SetInsertId(name);
        if (placement >= static_cast<int>(PlacementID::discount)) first.SetVideoId(name);
    }
    // Copied after the ids are filled in, so both networks offer the same placements and differ in
    // platform and openRule.
    GameEnviroment::AdParameters second = first;
    second.platform = AdPlatform::admob;
    second.openRule = false;
    return {first, second};
}

void LocalAds::Init(const std::string&) {
    m_hasConsent = GameEnviroment::Instance().ads != "consent";
    TellAll(m_hasConsent ? Codes::Initialized : Codes::NeedsConsent);
}
void LocalAds::AcceptGdpr() {
    if (!std::exchange(m_hasConsent, true)) TellAll(Codes::Initialized);
}

std::optional<std::string> LocalAds::getAbtConfig(const std::string& name) {
    // The empty global object leaves the network at its defaults, and each placement is open for
    // three shows.
    return name == "global" ? "{}" : R"({"open": 1, "maxTimes": 3})";
}

void LocalAds::LoadInterstitial(const std::string& network, const std::string& id) {
    Load(network + Insert, id);
}
void LocalAds::LoadVideo(const std::string& network, const std::string& id) {
    Load(network + Video, id);
}

void LocalAds::Load(const std::string& name, const std::string& id) {
    constexpr double Duration = 0.5;
    m_loading.push_back({Now() + Duration, name, id});
}

void LocalAds::ShowInterstitial(const std::string& network, const std::string& id) {
    Show({.Name = network + Insert, .Id = id});
}
void LocalAds::ShowRewardVideo(const std::string& network, const std::string& id) {
    Show({.Name = network + Video, .Id = id, .IsVideo = true});
}

void LocalAds::Show(Ad ad) {
    constexpr double Usual = 0.4, Late = 12;
    // Silent returns without any reply, which leaves it to the caller to stop waiting.
    if (m_ad || Next == Outcome::Silent) return;
    // Fixed now, so changing Next later doesn't alter an ad already asked for.
    ad.WhatBecomes = Next;
    ad.Begins = Now() + (Next == Outcome::Late ? Late : Usual);
    m_ad = std::move(ad);
}

UIWindow* LocalAds::Window() const {
    return m_ad && m_ad->HasBegun ? &TheWindow() : nullptr;
}

void LocalAds::Update() {
    const bool isThere = m_hasConsent && Next != Outcome::None;
    // ShownAd takes the replies after Update has returned, so a load that one of them starts
    // doesn't change m_loading during this pass.
    std::erase_if(m_loading, [isThere, now = Now()](const Loading& load) {
        if (load.Ends > now) return false;
        AdCallback(load.Name + "|" + (isThere ? Codes::Loaded : Codes::Error) + "|" + load.Id);
        return true;
    });
    if (!m_ad || Now() < m_ad->Begins) return;
    if (!std::exchange(m_ad->HasBegun, true)) {
        UIMockADS::MockADS("");
        m_ad->Tell(Codes::Played);
    }
    Play(Now() - m_ad->Begins);
}

void LocalAds::Play(double seconds) {
    constexpr double EarnsAfter = 5, LeftAfter = 2, Farewell = 0.5;
    using engine::Localization::Get;
    Ad& ad = *m_ad;
    const bool isLong = seconds >= EarnsAfter;
    // Told ahead of Closed, even if one long frame brings both. ShownAd forgets the ad on Closed
    // and would drop a reward that came after it.
    if (ad.IsVideo && isLong && !std::exchange(ad.IsRewarded, true)) ad.Tell(Codes::Rewarded);
    // After 3.2 seconds 1.8 remain, shown as 2. The text reaches 0 just when the reward is earned.
    const int left = std::max(0, static_cast<int>(std::ceil(EarnsAfter - seconds)));
    const char* text = ad.IsVideo ? (isLong ? "MockVideoEarned" : "MockVideo") : "MockAd";
    TheWindow().SetText(Get(text, {std::to_string(left)}));

    // Left ends after 2 seconds, too early for the reward; the others that close themselves end
    // after 5.5, half a second past it.
    const double end = ad.WhatBecomes == Outcome::Left ? LeftAfter : EarnsAfter + Farewell;
    if (ad.WhatBecomes != Outcome::ByHand && seconds > end) TheWindow().HideWindow(false);
    // Catches both the player's own closing and the hiding above.
    if (TheWindow().Visible()) return;
    if (ad.WhatBecomes != Outcome::Unclosed) ad.Tell(Codes::Closed);
    m_ad.reset();
}

// Ads for play and tests, without any network: two made-up ones, whose ads show in UIMockADS. The first follows the
// rules of a mediation service: three shows a day of each placement; then it is the other's turn.
#pragma once

#include "ads/AdLayer.h"
#include "core/GameEnviroment.h"

class LocalAds : public AdLayer {
public:
    // What becomes of an ad.
    enum class Outcome {
        ByHand,    // the player closes it when he likes; a video has earned its reward after five seconds
        Watched,   // it closes itself when it has earned the reward
        Left,      // it closes itself before
        Late,      // it begins when the player has stopped waiting, and is watched
        Silent,    // it never begins
        Unclosed,  // it is watched and goes, and nobody tells
        None,      // nothing can be loaded
    };
    // Of all from now on.
    static inline Outcome Next = Outcome::ByHand;

    // As the build settings describe them.
    static std::vector<GameEnviroment::AdParameters> Networks();

    bool Exists() const override { return true; }
    void Init(const std::string& networks) override;
    void AcceptGdpr() override;
    void LoadInterstitial(const std::string& network, const std::string& id) override;
    void LoadVideo(const std::string& network, const std::string& id) override;
    void ShowInterstitial(const std::string& network, const std::string& id) override;
    void ShowRewardVideo(const std::string& network, const std::string& id) override;
    std::optional<std::string> getAbtConfig(const std::string& name) override;
    UIWindow* Window() const override;
    void Update() override;

private:
    struct Ad {
        std::string Name;  // as the replies have it: "admob|2"
        std::string Id;
        bool IsVideo = false;
        Outcome WhatBecomes = Outcome::ByHand;
        double Begins = 0;  // by the machine's clock
        bool HasBegun = false, IsRewarded = false;

        void Tell(const char* code) const { AdCallback(Name + "|" + code + "|" + Id); }
    };

    void Load(const std::string& name, const std::string& id);
    void Show(Ad ad);
    void Play(double seconds);

    struct Loading {
        double Ends;
        std::string Name, Id;
    };
    std::vector<Loading> m_loading;
    bool m_hasConsent = true;  // or needs none
    std::optional<Ad> m_ad;
};

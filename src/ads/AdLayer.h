// The ad networks' own libraries, which a phone's build brings along: it takes this role, and nothing else in the game
// knows a network. They are known by the names of AdPlatform ("admob"), and a placement by its id. What comes of a call
// is told later, in texts, from any thread:
//
//     AdLayer::InitCallback("admob|10000");            // network, code
//     AdLayer::AdCallback("admob|2|10002|Rewarded1");  // network, AdType, code, id
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Role.h"

class UIWindow;

class AdLayer : public engine::Role<AdLayer> {
public:
    struct Codes {
        static constexpr const char *Initialized = "10000", *InitFailed = "10001", *NeedsConsent = "9999";
        static constexpr const char *Loaded = "10002", *Clicked = "10003", *Played = "10004", *Closed = "10005",
                                    *Error = "10006", *Rewarded = "10007";
    };
    struct Reply {
        bool IsOfInit;
        std::string Text;
        double Time;  // when it came in, by the machine's clock
    };

    // Somebody has taken the role.
    virtual bool Exists() const { return false; }

    // `networks` is a JSON text; each network answers with an InitCallback.
    virtual void Init(const std::string& networks) {}
    virtual void AcceptGdpr() {}
    virtual void LoadInterstitial(const std::string& network, const std::string& id) {}
    virtual void LoadVideo(const std::string& network, const std::string& id) {}
    virtual void LoadBanner(const std::string& network) {}
    virtual void LoadNative(const std::string& network) {}
    // Without an id: any that is there.
    virtual void ShowInterstitial(const std::string& network, const std::string& id = "") {}
    virtual void ShowRewardVideo(const std::string& network, const std::string& id = "") {}
    virtual void ShowBanner(const std::string& network) {}
    virtual void HideBanner(const std::string& network) {}
    virtual void ShowNative(const std::string& network) {}
    virtual void HideNative(const std::string& network) {}
    virtual void onPause() {}
    virtual void onResume() {}
    virtual void onDestory() {}

    // What the mediation service has configured under that name, as a JSON object: for a placement's id, or "global".
    virtual std::optional<std::string> getAbtConfig(const std::string& name) { return std::nullopt; }

    // For ads that show in a window of the game. They move on while the game stands still, and stay when it wakes.
    virtual UIWindow* Window() const { return nullptr; }
    virtual void Update() {}

    static void InitCallback(std::string message);
    static void AdCallback(std::string message);
    // The replies since the last time, in their order.
    static std::vector<Reply> TakeReplies();
};

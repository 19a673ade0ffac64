// The connection to the back end: which one it is, where it stands, and the player's token. It sits on an object of the
// start scene, and everything that sends requests copies its values.
#pragma once

#include <string>

#include "core/BuildEnums.h"
#include "engine/scene/Component.h"

class CloudRequestState;

class CloudInitializing : public engine::Component {
public:
    static inline engine::Ref<CloudInitializing> Instance;

    // Settings of the title.
    std::string AppID;
    std::string AppKey;
    std::string Site;      // "us", "cn" and so on, in any letter case
    bool IsDebug = false;  // the log shows what requests carry
    CloudServerType ServerType = CloudServerType::None;

    std::string Url;    // empty where the title has no such site
    std::string Token;  // the player's, from his log-in on

    void OnCreate() override;

    // The name under which the device keeps something of this back end's: no other one gets to see it. The one beside
    // the game stays the same, wherever it listens.
    std::string KeyHere(std::string_view key) const;

    // The site's address. Where the title leaves it empty, that is the back end beside the game.
    std::string GetUrlByServerType(CloudServerType type) const;
    // Writes the line of an answered request. It never holds a token or a password.
    void Log(const CloudRequestState& state) const;
};

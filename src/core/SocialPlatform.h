// The social platform that the player may have an account of: what the game asks of its SDK. A build that has one takes
// the role; without it there is no platform, and the game offers none.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Life.h"
#include "engine/base/Role.h"
#include "engine/render/Texture.h"

class SocialPlatform : public engine::Role<SocialPlatform> {
public:
    // Proves who holds the device. The text is a secret: it goes into no log, no address and no record.
    struct AccessToken {
        std::string Text = {};
        std::string UserId;
    };
    // Neither flag nor error: the player has logged in.
    struct LoginResult {
        bool IsCancelled = false;
        std::string Error = {};
    };
    // Of a request: an error, or a text or a picture.
    struct Answer {
        std::string Error = {};
        std::string Text = {};
        engine::TexturePtr Picture = {};
    };
    struct Settings {
        bool AutoLogAppEvents = false;
        bool CollectAdvertiserId = false;
    };

    virtual bool Exists() const { return false; }
    // Where its requests begin, with a slash at the end. Everybody may fetch ID + "/picture" from there.
    virtual std::string ApiUrl() const { return ""; }

    // Prepares the SDK. Later it may tell that its own screen covers the game, or has gone.
    virtual void Start(const Settings& /*settings*/, engine::Call /*onStarted*/,
                       engine::Callback<void(bool isGameSeen)> /*onHidden*/) {}
    virtual bool IsStarted() const { return false; }
    // The game is on the screen again.
    virtual void Activate() {}

    // Lets the player log in and agree to what the game may read. There is one answer at most: a platform can be
    // silent.
    virtual void LogIn(const std::vector<std::string>& /*permissions*/,
                       engine::Callback<void(const LoginResult&)> /*answer*/) {}
    virtual void LogOut() {}
    // None while nobody is logged in. A log-in outlives the run.
    virtual std::optional<AccessToken> CurrentToken() const { return std::nullopt; }
    // Asks about the player, such as "me/friends".
    virtual void Get(const std::string& /*request*/, engine::Callback<void(const Answer&)> /*answer*/) {}
};

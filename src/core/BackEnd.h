// The back end as every room may ask it. The cloud answers; until it is there, nobody is logged in, nothing has been
// downloaded, and the device's clock counts.
#pragma once

#include <optional>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/base/Life.h"
#include "engine/base/Role.h"
#include "engine/base/Time.h"

// How far the log-in to the back end has come.
enum class KiiLoginState : int { UnLogin, LoginFailed, Logining, LoginSuccess, OffLine };

class BackEnd : public engine::Role<BackEnd> {
public:
    virtual KiiLoginState CurrLoginState() const { return KiiLoginState::OffLine; }
    // Nothing that the player has been given elsewhere is still to come with the log-in.
    bool IsRecordKnown() const {
        const KiiLoginState state = CurrLoginState();
        return state == KiiLoginState::LoginSuccess || state == KiiLoginState::OffLine;
    }
    // A web site or the back end has answered in this run, so there is a network. Without a back end nobody needs one.
    virtual bool IsReachable() const { return true; }
    virtual void NoteAnswer() {}
    // The log-in begins, unless it has already.
    virtual void AutoLogin() {}
    virtual void RetryAutoLogin() {}
    // There is no back end in this run.
    virtual void OffLineMode() {}
    // Sends the player's record, if the player is logged in and it isn't under way already.
    virtual void UploadUserData(engine::Call onSuccess, engine::Call onError) {}
    void UploadUserData() { UploadUserData({}, {}); }
    // The same, but first reads what the player's other devices have saved since this one has logged in. So nobody
    // takes here what he has taken there.
    virtual void FollowOtherDevices(engine::Call onSuccess, engine::Call onError) {}

    // A configuration text that takes the place of the built-in one.
    virtual std::optional<std::string> DownloadedText(const std::string& fileName) const { return std::nullopt; }
    virtual engine::DateTime ServerTime() const { return engine::Time::Now(); }
    // The same in the player's own time zone.
    virtual engine::DateTime LocalTime() const { return engine::Time::Now(); }
    // Before a log-in only the device's clock tells the time, and that can be set.
    virtual bool IsTimeKnown() const { return true; }
};

// One player on the back end: a record of keys, the account's own and the game's, and the requests about it. It lives
// in a shared pointer, so that it is there when an answer comes.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "cloud/CloudBucket.h"
#include "cloud/CloudRecord.h"
#include "cloud/CloudRequestState.h"
#include "cloud/HeadParameters.h"
#include "engine/base/DateTime.h"
#include "engine/base/Event.h"
#include "engine/base/Life.h"
#include "engine/services/Json.h"

class CloudRequest;

class CloudUser : public CloudRecord, public std::enable_shared_from_this<CloudUser> {
public:
    // `user` is null where the request failed.
    using Callback = engine::Callback<void(CloudUser* user, const CloudRequestState& state)>;
    using RegisteredCallback = engine::Callback<void(int code, const CloudRequestState& state)>;

    // A build without a back end makes records that can't be sent.
    CloudUser();

    // Shared with the records that were loaded from this one.
    std::shared_ptr<HeadParameters> HeadPars = std::make_shared<HeadParameters>();

    // Proves an account's name that is an id of the social platform. It takes the place of the password in Register and
    // Login, and allows Update to change the name; it never gets into the record.
    std::string SocialToken;

    // The account's own keys. Missing ones are empty.
    std::string UserId() const { return Get<std::string>(IdKey()); }
    void SetUserId(const std::string& id) { Set(IdKey(), id); }
    std::string Account() const { return Get<std::string>("loginName"); }
    void SetAccount(const std::string& account) { Set("loginName", account); }
    std::string Passward() const { return engine::JsonText(Item("password")); }
    void SetPassward(const std::string& password) { Set("password", password); }
    std::string DisplayName() const;
    void SetDisplayName(const std::string& name) { Set("displayName", name); }
    // The short number by which players find each other; 0 before the first log-in.
    int64_t NumberId() const;
    void SetNumberId(int64_t number);

    // Now, in UTC, by the back end's clock: from the log-in on it goes on whatever happens to the device's.
    engine::DateTime ServerTime() const;
    bool KnowsTime() const { return m_timeAhead.has_value(); }
    // Before this record's own log-in, the time as the other one knows it.
    void TakeTime(const CloudUser& other) { m_timeAhead = other.m_timeAhead; }
    // The first of all times before the first log-in.
    engine::DateTime LoginTime();
    void SetLoginTime(engine::DateTime time);

    // Takes over what the back end holds. Values from elsewhere, such as a backup, are Set: else they are never sent.
    void LoadFrom(const engine::Json& json);
    void LoadFrom(const CloudUser& other);
    // Leaves the account's own keys; unless `clearFull`, also with which version the player came.
    void ClearCustomerData(bool clearFull);
    // A bucket of this player's own.
    CloudBucket CreateBucket(const std::string& name);

    // Makes an account of the record. The code is 409 where there is one of this name.
    void Register(const RegisteredCallback& callback);
    // With account and password; the connection gets a new token, and the record becomes the account's. Whoever gives
    // up waiting (`EndCalls`) leaves the connection as it is.
    void Login(const Callback& callback);
    // With the token of the connection.
    void LoginWithToken(const std::string& token, const Callback& callback);
    // Reads the record by its id, its number or its account, whichever it has. The callback always gets the record.
    void Refresh(const Callback& callback);
    // The same, but what has changed here since the last update stays, unless the key is one that is merged.
    void Reread(bool (*isMerged)(const std::string& key), const Callback& callback);
    // A record was reread, and another device had saved it. It runs before the callback.
    static inline engine::Event<const CloudUser&> SavedElsewhere;
    // Sends the record; the maker's own back end gets only what has changed. It refuses that with the code 412 where
    // another device has saved since this record was read. Throws before the first log-in.
    void Update(const Callback& callback);
    // The next update sends all keys, and counts for more than what others have saved meanwhile.
    void TakePrecedence();
    // The callback comes only when the account is gone.
    void Delete(const engine::Call& callback);

    // Whether the back end itself gives a record this key.
    static bool IsOfAccount(std::string_view key);
    // A date as the "date" header has it; now, where it can't be read.
    static engine::DateTime GMT2Local(const std::string& text);

private:
    bool IsOnKii() const { return HeadPars->ServerType == CloudServerType::Kii; }
    bool IsOnHestor() const { return HeadPars->ServerType == CloudServerType::Hestor; }
    const char* IdKey() const { return IsOnKii() ? "userID" : "_id"; }
    std::shared_ptr<CloudUser> Self() { return shared_from_this(); }
    engine::Json SaveCount() const;
    std::string ReadAddress() const;
    void Read(std::function<void(const engine::Json& answer)> take, const Callback& callback);
    void ShowSocialToken(CloudRequest& request) const;
    void MeasureTime(engine::Json& answer, const engine::HttpAnswer& http);
    engine::Json KeysToSend() const;
    void FinishLogin(const Callback& callback);

    std::optional<engine::TimeSpan> m_timeAhead;  // of the back end's clock, before the device's uptime
    engine::DateTime m_loginTime;
};

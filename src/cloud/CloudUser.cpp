#include "cloud/CloudUser.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "cloud/CloudFileBucket.h"
#include "cloud/CloudInitializing.h"
#include "cloud/CloudRequest.h"
#include "cloud/HeadLoader.h"
#include "core/GameEnviroment.h"
#include "core/TypeExtend.h"
#include "engine/base/Time.h"

using engine::DateTime;
using engine::HttpMethod;
using engine::Json;

namespace {

constexpr const char* Version = "_version";  // counts the saves of a record
constexpr const char* TimeFormat = "MM/dd/yyyy HH:mm:ss";

engine::TimeSpan DeviceUptime() {
    return engine::TimeSpan::FromSeconds(engine::Time::Uptime());
}

DateTime ParseLoginTime(const std::string& text) {
    int month = 0, day = 0, year = 0, hour = 0, minute = 0, second = 0;
    if (std::sscanf(text.c_str(), "%d/%d/%d %d:%d:%d", &month, &day, &year, &hour, &minute, &second) != 6)
        throw engine::Error("not a time of a log-in: " + text);
    return DateTime::From(year, month, day, hour, minute, second);
}

// "Tue, 22 Dec 2026 10:00:00 GMT", with or without "+08:00" behind it.
DateTime ParseHttpDate(const std::string& text) {
    constexpr std::array<std::string_view, 12> Months{"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                      "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    int day = 0, year = 0, hour = 0, minute = 0, second = 0, read = 0;
    char month[4] = "";
    const int fields =
        std::sscanf(text.c_str(), "%*3s, %d %3s %d %d:%d:%d%n", &day, month, &year, &hour, &minute, &second, &read);
    const auto found = std::ranges::find(Months, std::string_view(month));
    if (fields != 6 || found == Months.end()) return DateTime::Parse(text);
    const DateTime date = DateTime::From(year, static_cast<int>(found - Months.begin()) + 1, day, hour, minute, second);
    int zoneHours = 0, zoneMinutes = 0;
    const size_t sign = text.find_first_of("+-", read);
    if (sign != std::string::npos) std::sscanf(&text[sign + 1], "%2d%*[:]%2d", &zoneHours, &zoneMinutes);
    const double seconds = zoneHours * 3600 + zoneMinutes * 60;
    return date.AddSeconds(sign != std::string::npos && text[sign] == '+' ? -seconds : seconds);
}

const HeadLoader& Heads() {
    return HeadLoader::Instance();
}

}  // namespace

CloudUser::CloudUser() {
    if (!GameEnviroment::Instance().OffLineMode) *HeadPars = HeadParameters::Current();
}

std::string CloudUser::DisplayName() const {
    const std::string name = Get<std::string>("displayName");
    return name == "User0" ? "User" : name;
}

Json CloudUser::SaveCount() const {
    return Has(Version) ? Item(Version) : Json();
}

int64_t CloudUser::NumberId() const {
    if (!IsOnKii()) return TypeExtend::ToInt64(Get<std::string>("numid"));
    std::string address = Get<std::string>("emailAddress");
    const std::string& suffix = GameEnviroment::Instance().CloudNumberDomain;
    if (address.ends_with(suffix)) address.resize(address.size() - suffix.size());
    return TypeExtend::ToInt64(address);
}

void CloudUser::SetNumberId(int64_t number) {
    if (IsOnKii())
        Set("emailAddress", std::to_string(number) + GameEnviroment::Instance().CloudNumberDomain);
    else
        Set("numid", number);
}

DateTime CloudUser::ServerTime() const {
    return m_timeAhead ? DateTime() + *m_timeAhead + DeviceUptime() : engine::Time::UtcNow();
}

DateTime CloudUser::LoginTime() {
    if (m_loginTime == DateTime() && Has("LoginTime")) m_loginTime = ParseLoginTime(Get<std::string>("LoginTime"));
    return m_loginTime;
}

void CloudUser::SetLoginTime(DateTime time) {
    m_loginTime = time;
    Set("LoginTime", time.Format(TimeFormat));
}

void CloudUser::LoadFrom(const Json& json) {
    m_keys.update(json);
    m_serverKeys.update(json);
}

void CloudUser::LoadFrom(const CloudUser& other) {
    HeadPars = other.HeadPars;
    Json keys = other.m_keys;
    keys.erase(Version);  // what was saved before it may be more than the other has
    LoadFrom(keys);
}

bool CloudUser::IsOfAccount(std::string_view key) {
    constexpr std::array<std::string_view, 17> Keys{"userID",       "_id",
                                                    "numid",        "internalUserID",
                                                    "loginName",    "country",
                                                    "emailAddress", "emailAddressVerified",
                                                    "phoneNumber",  "phoneNumberVerified",
                                                    "disabled",     "createdAt",
                                                    "modifiedAt",   "passwordChangedAt",
                                                    "_disabled",    "_hasPassword",
                                                    "displayName"};
    return std::ranges::find(Keys, key) != Keys.end();
}

void CloudUser::ClearCustomerData(bool clearFull) {
    constexpr std::array<std::string_view, 3> JoinKeys{"JoinVersion", "JoinConfigVersion", "ChannelName"};
    const auto stays = [&](const std::string& key) {
        return IsOfAccount(key) || (!clearFull && std::ranges::find(JoinKeys, key) != JoinKeys.end());
    };
    Json kept = Json::object();
    for (const auto& [key, value] : m_keys.items())
        if (stays(key)) kept[key] = value;
    m_keys = std::move(kept);
}

CloudBucket CloudUser::CreateBucket(const std::string& name) {
    CloudBucket bucket(name, BucketScope::User);
    bucket.BelongUser = weak_from_this();
    return bucket;
}

void CloudUser::MeasureTime(Json& answer, const engine::HttpAnswer& http) {
    DateTime now = engine::Time::UtcNow();
    if (IsOnKii()) {
        now = GMT2Local(http.Header("date"));
    } else if (answer.contains("_time")) {
        now = engine::JsonAs<DateTime>(answer["_time"]);
        answer.erase("_time");
    }
    m_timeAhead = now - DateTime() - DeviceUptime();
}

DateTime CloudUser::GMT2Local(const std::string& text) {
    DateTime date = engine::Time::UtcNow();
    engine::Guard("date of an answer", [&] { date = ParseHttpDate(text); });
    return date;
}

void CloudUser::ShowSocialToken(CloudRequest& request) const {
    if (!SocialToken.empty()) request.Http().SetHeader("social-token", SocialToken);
}

void CloudUser::Register(const RegisteredCallback& callback) {
    CloudRequest request(CloudRequest::Address("{0}/api/apps/{1}/users", {HeadPars->Url, HeadPars->AppId}),
                         HttpMethod::Post);
    Heads().SetRegisterHead(request.Http(), *HeadPars);
    ShowSocialToken(request);
    request.HideFromLog();
    request.Send(ToJson(), {},
                 [self = Self(), callback](const CloudRequestState& state) { callback(state.ResponseCode, state); });
}

void CloudUser::Login(const Callback& callback) {
    CloudRequest request(CloudRequest::Address("{0}/api/oauth2/token", {HeadPars->Url}), HttpMethod::Post);
    Heads().SetLoginHead(request.Http(), *HeadPars);
    ShowSocialToken(request);
    request.HideFromLog();
    const auto read = [self = Self(), callback](const engine::HttpAnswer& http) {
        if (callback.Ended()) return;  // the connection is another player's by now
        Json answer = engine::ParseJson(http.Data);
        const std::string token = engine::JsonText(answer.at("access_token"));
        self->SetUserId(engine::JsonText(answer.at("id")));
        self->MeasureTime(answer, http);
        self->HeadPars->Token = token;
    };
    Json who{{"username", Account()}};
    if (SocialToken.empty()) who["password"] = Passward();
    request.Send(engine::PrintJson(who), read, [self = Self(), callback](const CloudRequestState& state) {
        if (callback.Ended()) return;
        if (state.ResponseSuccess)
            self->FinishLogin(callback);
        else
            callback(nullptr, state);
    });
}

// The record leaves behind what it had before, and becomes the account's. Until then the connection stays with whoever
// was logged in: he goes on where this fails.
void CloudUser::FinishLogin(const Callback& callback) {
    ClearCustomerData(false);
    Refresh(engine::Free([callback](CloudUser* user, const CloudRequestState& state) {
        if (callback.Ended()) return;
        if (!state.ResponseSuccess) return callback(nullptr, state);
        if (CloudInitializing::Instance) CloudInitializing::Instance->Token = user->HeadPars->Token;
        CloudFileBucket::LoadFileServerInfo();
        callback(user, state);
    }));
}

void CloudUser::LoginWithToken(const std::string& token, const Callback& callback) {
    CloudRequest request(CloudRequest::Address("{0}/api/apps/{1}/users/me", {HeadPars->Url, HeadPars->AppId}),
                         HttpMethod::Get);
    Heads().SetLoginTokenHead(request.Http(), *HeadPars);
    request.HideFromLog();
    const auto read = [self = Self()](const engine::HttpAnswer& http) {
        Json answer = engine::ParseJson(http.Data);
        if (!answer.is_object()) throw engine::Error("the answer is no JSON object");
        self->MeasureTime(answer, http);
        self->LoadFrom(answer);
    };
    request.Send("", read, [self = Self(), callback](const CloudRequestState& state) {
        if (state.ResponseSuccess) CloudFileBucket::LoadFileServerInfo();
        callback(state.ResponseSuccess ? self.get() : nullptr, state);
    });
}

std::string CloudUser::ReadAddress() const {
    const std::string id = UserId(), account = Account();
    const auto address = [&](const char* pattern, const std::string& who) {
        return CloudRequest::Address(pattern, {HeadPars->Url, HeadPars->AppId, who});
    };
    if (!id.empty()) return address("{0}/api/apps/{1}/users/{2}", id);
    if (NumberId() > 0 && IsOnKii())
        return address("{0}/api/apps/{1}/users/EMAIL:{2}", Get<std::string>("emailAddress"));
    if (NumberId() > 0) return address("{0}/api/apps/{1}/users/EMAIL:{2}", Get<std::string>("numid"));
    return account.empty() ? "" : address("{0}/api/apps/{1}/users/LOGIN_NAME:{2}", account);
}

void CloudUser::Refresh(const Callback& callback) {
    Read([self = Self()](const Json& answer) { self->LoadFrom(answer); }, callback);
}

void CloudUser::Reread(bool (*isMerged)(const std::string& key), const Callback& callback) {
    const auto take = [self = Self(), isMerged](const Json& answer) {
        const Json changes = self->Changes(), known = self->SaveCount();
        self->LoadFrom(answer);
        for (const auto& [key, value] : changes.items())
            if (!isMerged(key)) self->m_keys[key] = value;
        if (self->SaveCount() != known) SavedElsewhere(*self);
    };
    Read(take, callback);
}

void CloudUser::Read(std::function<void(const Json& answer)> take, const Callback& callback) {
    CloudRequest request(ReadAddress(), HttpMethod::Get);
    Heads().SetRefreshHead(request.Http(), *HeadPars);
    request.Send("", CloudRequest::ReadJson([self = Self(), take = std::move(take)](const Json& answer) {
                     self->m_keys.erase("password");
                     take(answer);
                 }),
                 [self = Self(), callback](const CloudRequestState& state) { callback(self.get(), state); });
}

Json CloudUser::KeysToSend() const {
    Json keys = IsOnHestor() ? Changes() : m_keys;
    keys.erase(Version);  // it tells of what the back end has, and goes beside them
    if (IsOnHestor())
        for (const char* key : {"_id", "LoginTime"}) keys.erase(key);
    return keys;
}

void CloudUser::Update(const Callback& callback) {
    if (UserId().empty()) throw engine::Error("User not login!");
    const Json keys = KeysToSend();
    if (IsOnHestor() && keys.empty()) return callback(this, CloudRequestState());
    CloudRequest request(
        CloudRequest::Address("{0}/api/apps/{1}/users/{2}", {HeadPars->Url, HeadPars->AppId, UserId()}),
        HttpMethod::Post);
    Heads().SetUpdateUserHead(request.Http(), *HeadPars);
    ShowSocialToken(request);
    Json body = keys;
    if (Has(Version)) body[Version] = Item(Version);  // with which the values were merged
    const auto read = [self = Self()](const engine::HttpAnswer& http) {
        engine::Guard("version of a saved record", [&] {
            if (const Json answer = engine::ParseJson(http.Data); answer.contains(Version))
                self->m_keys[Version] = self->m_serverKeys[Version] = answer[Version];
        });
    };
    request.Send(engine::PrintJson(body), read, [self = Self(), keys, callback](const CloudRequestState& state) {
        // What has changed since then goes with the next update.
        if (state.ResponseSuccess) self->m_serverKeys.update(keys);
        callback(state.ResponseSuccess ? self.get() : nullptr, state);
    });
}

void CloudUser::TakePrecedence() {
    m_serverKeys.clear();
    m_keys.erase(Version);
}

void CloudUser::Delete(const engine::Call& callback) {
    CloudRequest request(CloudRequest::Address("{0}/api/apps/{1}/users/me", {HeadPars->Url, HeadPars->AppId}),
                         HttpMethod::Delete);
    Heads().SetDeleteHead(request.Http(), *HeadPars);
    request.Send("", {}, [callback](const CloudRequestState& state) {
        if (state.ResponseSuccess) callback();
    });
}

/*
 * Logs the player in to the social platform, keeps his identity in DB and passes it to
 * SocialLoginManager. In local mode Authorize takes the stored identity; otherwise OnFacebookLogin
 * checks the outcome, GetMyInfoCallback reads and stores the profile, and Finish hands it on.
 * Failures on that path go through OnError, which sets the manager's state to Failed. Apart from
 * the log-in, the age of the stored token is judged here, and the friends who play are fetched.
 */
#include "social/FBLoginAdapter.h"

#include "cloud/HeadPictures.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/ServerFlag.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"
#include "social/SocialLoginManager.h"

namespace {

constexpr const char* TokenKey = "FBToken";  // lies with the secrets
constexpr const char* TokenEndKey = "FBTokenTimeOutDate";

void OnError() {
    SocialLoginManager::Instance->ChangeSDKState(SocialLoginState::Failed);
}

// Hands the identity on; the log-in to the back end follows.
void Finish(const std::string& name, const std::string& id, const std::string& picture) {
    // The data goes in before the state changes, so that whatever the new state sets off finds it
    // there.
    SocialLoginManager::Instance->FillUserData(name, id, picture);
    SocialLoginManager::Instance->ChangeSDKState(SocialLoginState::LoginingToKii);
}

// A missing member becomes an empty text at any depth, so a friend without a picture still keeps
// his name and id. The picture's address is read from picture.data.url.
SocialUser ReadFriend(const engine::Json& item) {
    const auto textOf = [](const engine::Json& object, const char* name) {
        const engine::Json* member = object.is_object() ? engine::FindMember(object, name) : nullptr;
        return member == nullptr ? "" : engine::JsonText(*member);
    };
    // partOf returns a reference, so what it gives for a missing part has to outlive the nested
    // calls. As it is no object, the next lookup in it ends in an empty text.
    const engine::Json none;
    const auto partOf = [&](const engine::Json& object, const char* name) -> const engine::Json& {
        const engine::Json* member = object.is_object() ? engine::FindMember(object, name) : nullptr;
        return member == nullptr ? none : *member;
    };
    return {textOf(item, "name"), textOf(item, "id"), textOf(partOf(partOf(item, "picture"), "data"), "url")};
}

}  // namespace

FBLoginAdapter::FBLoginAdapter() {
    const SocialPlatform::Settings settings{.AutoLogAppEvents = true, .CollectAdvertiserId = true};
    SocialPlatform::Current().Start(
        settings, [] { engine::Log::Info("[Social]  Inited"); },
        engine::Free([](bool) { engine::Log::Info("[Social]  changto another activity"); }));
}

bool FBLoginAdapter::IsLocal() {
    // For a title with OperatorOpensLogin, only the value 1 of the flag turns the local mode off.
    return TitleTraits::Current().OperatorOpensLogin && ServerFlag::Instance().GetIntFlag("OpenFB") != 1;
}

bool FBLoginAdapter::IsAuthorizedValid() const {
    // The last id is enough in local mode, and CancelAuthorize leaves it in place. Otherwise both
    // a kept FBID and a current token are needed.
    if (IsLocal()) return !LastId->empty();
    // Whoever came when nobody waited for him any more isn't known here.
    return DB::HasKey("FBID") && SocialPlatform::Current().CurrentToken().has_value();
}

void FBLoginAdapter::Authorize(int) {
    // Asks nobody and ends at once, with the values that GetMyInfoCallback stored at the last
    // log-in.
    if (IsLocal()) return Finish(DB::GetString("FBUserName"), DB::GetString("FBUserID"), DB::GetString("FBApiUrl"));
    SocialPlatform::Current().LogIn(
        {"email"}, Tied([this](const SocialPlatform::LoginResult& result) { OnFacebookLogin(result); }));
}

void FBLoginAdapter::OnFacebookLogin(const SocialPlatform::LoginResult& result) {
    SocialPlatform& platform = SocialPlatform::Current();
    if (result.IsCancelled) {
        GA::LogEvent("SocialLogin:SDKAuthorizedCancel");
        OnError();
        // Only logs events; the log-in has already been reported as failed.
        return CheckNetwork();
    }
    if (!result.Error.empty()) {
        GA::LogEvent("SocialLogin:SDKAuthorizedError");
        engine::Log::Error(result.Error);
        return OnError();
    }
    // A result without an error doesn't prove that there is a token, and GetMyInfoCallback takes
    // the player's id from it.
    if (!platform.CurrentToken()) {
        engine::Log::Info("CurrentAccessToken is null");
        return OnError();
    }
    GA::LogEvent("SocialLogin:SDKAuthorized");
    platform.Get("me?fields=id,name",
                 Tied([this](const SocialPlatform::Answer& answer) { GetMyInfoCallback(answer); }));
    // Runs beside the profile request. A failed picture is ignored, so the log-in neither waits
    // for it nor fails with it.
    platform.Get("me/picture", Tied([](const SocialPlatform::Answer& answer) {
                     if (answer.Error.empty() && answer.Picture) HeadPictures::SetMyHeadImg(answer.Picture);
                 }));
}

void FBLoginAdapter::GetMyInfoCallback(const SocialPlatform::Answer& answer) const {
    // Read again, since the token may have gone while the request was under way; without one the
    // log-in fails below.
    const auto token = SocialPlatform::Current().CurrentToken();
    engine::Json me;
    // With an error in the answer, its text isn't parsed at all.
    const bool isRead = answer.Error.empty() &&
                        engine::Guard("the player on the platform", [&] { me = engine::ParseJson(answer.Text); });
    if (!answer.Error.empty()) engine::Log::Error(answer.Error);
    if (!isRead || !me.is_object() || !token) return OnError();
    GA::LogEvent("SocialLogin:Authorized");

    const engine::Json* told = engine::FindMember(me, "name");
    // A missing name doesn't stop the log-in, as the identity rests on the token's user id.
    const std::string name = told == nullptr || told->is_null() ? "Anon FB Player" : engine::JsonText(*told);
    const std::string picture = SocialPlatform::Current().ApiUrl() + token->UserId + "/picture";
    // From here on the identity outlasts the session. LastId, FBUserID, FBUserName and FBApiUrl
    // serve the local mode, while FBID and the token are what CancelAuthorize deletes.
    DB::SetString(TokenKey, token->Text);
    LastId = token->UserId;
    for (const char* key : {"FBID", "FBUserID"}) DB::SetString(key, token->UserId);
    DB::SetString("FBUserName", name);
    DB::SetString("FBApiUrl", picture);
    Finish(name, token->UserId, picture);
}

// Who gives up may have had no way to the platform.
void FBLoginAdapter::CheckNetwork() const {
    constexpr int Refused = 400;  // what the platform says to a request without a token
    GA::LogEvent("SocialLogin:Net Check Start");
    const double start = Timer::GetSysTimeSinceStartUp();
    const auto answered = [start](engine::HttpRequest&, const engine::HttpAnswer* answer) {
        // Being refused is the good outcome here: the request carries no token, so a 400 shows
        // that the way to the platform is open. No answer, or any other status, is logged as an
        // error.
        if (answer == nullptr || answer->StatusCode != Refused) return GA::LogEvent("SocialLogin:Net Check Error");
        engine::Json told;
        engine::Guard("the platform's answer", [&] { told = engine::ParseJson(answer->Data); });
        // A 400 without the expected JSON error logs neither an end nor an error.
        if (!told.is_object() || !told.contains("error")) return;
        // Whole milliseconds, with the fraction cut off: a difference of 0.25 is logged as 250.
        const int time = static_cast<int>((Timer::GetSysTimeSinceStartUp() - start) * 1000);
        GA::LogEvent("SocialLogin:Net Check End", time);
    };
    std::make_shared<engine::HttpRequest>(SocialPlatform::Current().ApiUrl(), engine::HttpMethod::Get,
                                          engine::Free(answered))
        ->Send();
}

// What the local mode needs stays.
void FBLoginAdapter::CancelAuthorize() {
    engine::Log::Info("-------------------Cancel Login FB-----------------------");
    // Comes before the keys are deleted, since the answer to a log-in still under way would write
    // them back.
    EndCalls();
    // Guarded, so that a failing log-out doesn't keep the keys below from being deleted.
    engine::Guard("the platform's log-out", [] { SocialPlatform::Current().LogOut(); });
    for (const char* key : {"FBID", TokenKey}) DB::DeleteKey(key);
    IsBoundLocally = false;
}

std::string FBLoginAdapter::GetSocialLoginID() const {
    return DB::GetString("FBID");
}

void FBLoginAdapter::SaveAuthorizeState() {
    constexpr double Validity = 45;  // days
    if (const auto token = SocialPlatform::Current().CurrentToken()) DB::SetString(TokenKey, token->Text);
    // Stored as ticks in decimal text, which IsTokenTimeOut parses back. The end is counted from
    // now and not taken from the token, and it moves on with each call, even where no token was
    // there to store.
    DB::SetString(TokenEndKey, std::to_string(GlobalVars::TimeNow().AddDays(Validity).Ticks));
}

bool FBLoginAdapter::HasSocialToken() {
    return !DB::GetString(TokenKey).empty() && !IsTokenTimeOut();
}

bool FBLoginAdapter::IsTokenTimeOut() {
    const auto end = engine::ParseNumber<int64_t>(DB::GetString(TokenEndKey));
    // The token counts as run out once less than a day is left: with an end 45 days ahead, that is
    // after more than 44 days. An end that can't be parsed gives false, so such a token isn't held
    // to be out of date.
    return end && (engine::DateTime{*end} - GlobalVars::TimeNow()).TotalDays() < 1;
}

void FBLoginAdapter::RequestFriendsInsideGame(const FriendsAnswer& answer) {
    SocialPlatform::Current().Get("me/friends", engine::Free([answer](const SocialPlatform::Answer& told) {
                                      if (!told.Error.empty()) return engine::Log::Error(told.Error);
                                      SocialDatas::Instance.FriendsInsideGameList = GetFriends(told.Text);
                                      // The answer gets the shared list by reference, and the next
                                      // request replaces its contents.
                                      answer(SocialDatas::Instance.FriendsInsideGameList);
                                  }));
}

std::vector<SocialUser> FBLoginAdapter::GetFriends(const std::string& text) {
    engine::Json told;
    // Unreadable text leaves no object behind, so it gives an empty list just as a missing "data"
    // does.
    engine::Guard("friends on the platform", [&] { told = engine::ParseJson(text); });
    std::vector<SocialUser> friends;
    const engine::Json* list = told.is_object() ? engine::FindMember(told, "data") : nullptr;
    if (list == nullptr || !list->is_array()) return friends;
    for (const engine::Json& item : *list) {
        if (!item.is_object()) continue;
        friends.push_back(ReadFriend(item));
        // Reading the list thus also starts a download for each friend with a picture's address.
        if (!friends.back().ImgUrl.empty()) HeadPictures::DownLoadHead(friends.back().ImgUrl, {});
    }
    return friends;
}

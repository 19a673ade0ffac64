/*
 * Puts simulated players on the back end for the driver's command "players N", so that friends,
 * inbox and rankings have something to show. Each Visitor signs up and logs in over HTTP by
 * itself, keeps its token and Id, and posts its records with them, while the player's own messages
 * go through the game's Inbox. Meet picks a visitor's role from its number alone. Network calls
 * are waited for by running engine frames, so the script stands still while the game goes on. The
 * records name the logged-in player, which is why Players insists on a finished login first.
 */
#include "app/FriendCommands.h"

#include "cloud/CloudInitializing.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudStore.h"
#include "cloud/LocalServer.h"
#include "core/GlobalVars.h"
#include "engine/app/Driver.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/services/Codec.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"
#include "profile/LocalUser.h"
#include "social/FriendList.h"
#include "social/FriendNominations.h"
#include "social/Inbox.h"
#include "social/LevelBoards.h"
#include "social/SocialDatas.h"

namespace {

using engine::Json;

constexpr const char* Shared = "buckets/GameUserShareData/objects";
constexpr const char* Names[] = {
    "Mira", "Tom", "A rather long name, indeed", "林小雨", "Zoë", "Ole", "Ida", "Finn", "[ff0000]Red", "Jörn",
    "Anna", "Max"};

// Dereferences without a check: Players tests the login before it makes the first visitor.
CloudGameUser& Player() {
    return *CloudLoginManager::Instance->CurrentUser();
}

// Another player, who speaks to the back end without a game.
class Visitor {
public:
    // Everything about a visitor follows from its number, so a second run comes back to the same
    // accounts: signing up again may fail, but the token is then asked for with the same name and
    // password.
    explicit Visitor(int number) : m_name(Names[number % std::size(Names)]), m_number(number) {
        const std::string secret = engine::Codec::Sha256("player " + std::to_string(number)),
                          name = secret.substr(0, 32);
        // The product is taken modulo 50 before 3 is added, which gives 3 to 52: number 0 gets
        // stage 3, number 8 gets 56 % 50 + 3 = 9.
        const int stage = 3 + number * 7 % 50;
        m_stage = stage;
        std::string stars, scores;
        // Levels below the stage reached count as finished. For number 0 and stage 3 the lists
        // become "2,3," and "16000,24000,", with a comma at the end too.
        for (int i = 1; i < stage; ++i) {
            stars += std::to_string(StarsAt(i)) + ",";
            scores += std::to_string(PointsAt(i)) + ",";
        }
        Ask("users", {{"loginName", name},
                      {"password", secret},
                      {"displayName", m_name},
                      {"HeadUrl", std::to_string(number % 6 + 1)},
                      {"AvailabeStage", stage},
                      {"FinishedStageCount", stage - 1},
                      {"Stars", stars},
                      {"Scores", scores},
                      {"Pets", "1,2,2,1,3,4"},
                      {"ChallengeReputation", 40 * m_number},
                      {"ChallengeFriendPoint", 10 * m_number}});
        const Json answer = Ask("/api/oauth2/token", {{"username", name}, {"password", secret}});
        // Until here m_token is empty, so sign-up and login go out without one; later calls carry
        // this token and act as the visitor.
        m_token = answer.at("access_token");
        Id = answer.at("id");
    }

    // Failures are told in the answer: many of these calls may have been made before.
    Json Ask(const std::string& path, const Json& body) const {
        const CloudInitializing& server = *CloudInitializing::Instance;
        // A path with a leading slash starts at the server's root; others are put below the app,
        // so "users" becomes "/api/apps/", the AppID and "/users".
        const auto request = std::make_shared<engine::HttpRequest>(
            server.Url + (path.starts_with('/') ? path : "/api/apps/" + server.AppID + "/" + path),
            engine::HttpMethod::Post);
        request->SetHeader("hestor-token", m_token);
        request->SetHeader(LocalServer::ClockHeader, GlobalVars::ServerTime().ToIso());
        request->Body = engine::PrintJson(body);
        request->Send();
        while (!request->Ended()) engine::Driver::RunFrames();
        // No answer at all ends the command, whereas an answer that reports a failure is parsed
        // and handed back like the rest.
        if (request->Answer() == nullptr) throw engine::Error("the back end doesn't answer");
        return engine::ParseJson(request->Answer()->Data);
    }
    // The record belongs to the player, as _owner says; Value3 and Value4 name the visitor as its
    // sender.
    void Write(KiiMsgType type) const {
        Ask(Shared, {{"DataType", 1},
                     {"_owner", Player().UserId()},
                     {"Value1", static_cast<int>(type)},
                     {"Value2", ""},
                     {"Value3", m_name},
                     {"Value4", Id},
                     {"Value5", "3"}});
    }

    // As one who looks for friends today.
    void BeSuggested() const {
        Ask("buckets/" + FriendNominations::TodaysBucket() + "/objects", {{"UserId", Id},
                                                                          {"DisplayName", m_name},
                                                                          {"AvailabeStage", m_stage},
                                                                          {"HeadUrl", "2"},
                                                                          {"TotalStar", std::to_string(2 * m_stage)}});
    }
    // Has played today's challenge, with one level more than the one before, up to four: each win passes somebody.
    void PlayChallenge(int number) const {
        constexpr int FirstRoom = 10'001, Levels = 5, LevelPoints = 10'000'000;
        // A player whose room is 0 has none yet, and the visitors then gather in the first one.
        const int own = Player().ChallengeRoomId, room = own == 0 ? FirstRoom : own, won = number % Levels;
        const std::string functions = "server-code/versions/current/";
        Ask(functions + "change_challengeRoom", {{"gameuserid", Id}, {"roomid", room}});
        // Points reach at most 80,000 + 3,000 + 39,999, far below the 10,000,000 that a won level
        // adds, so more wins outrank more points. Number 7 has won 2 levels: 40,000 + 3,000 +
        // 55,433 % 40,000 = 58,433 points, and a score of 20,058,433.
        const int points = 20'000 * won + 3'000 + number * 7'919 % 40'000;
        Ask(functions + "add_challengeData",
            {{"gameuserid", Id}, {"challengelevel", won}, {"challengescore", won * LevelPoints + points}});
    }

    // The friend's results of the levels that the player has come to last, and of the week.
    void TakePlaces() const {
        const int newest = LocalUser::Current.StageAvailableCount;
        // The last three levels, but none below 1: with 10 available these are 8, 9 and 10, with 1
        // just level 1.
        for (int level = std::max(1, newest - 2); level <= newest; ++level)
            Ask("buckets/NewGameLevel/objects", {{"Score", StarsAt(level) * CloudLevelData::StarUnit + PointsAt(level)},
                                                 {"StarNum", StarsAt(level)},
                                                 {"Head", std::to_string(m_number % 6 + 1)},
                                                 {"DisplayName", m_name},
                                                 {"UserId", Id},
                                                 {"Level", level},
                                                 {"Tag", "Stage"}});
        Ask("buckets/ChallengeWeekRank/objects", {{"Reputation", 40 * (m_number + 1)},
                                                  {"Head", std::to_string(m_number % 6 + 1)},
                                                  {"UserName", m_name},
                                                  {"UserId", Id}});
    }

    std::string Id;

private:
    // Gives 1 to 3 stars, shifted by the number so that neighbouring visitors differ on the same
    // level.
    int StarsAt(int level) const { return 1 + (level + m_number) % 3; }
    // Number 4 on level 10 has 1 + 14 % 3 = 3 stars, hence 24,000 + 1,480 = 25,480 points.
    int PointsAt(int level) const { return 8'000 * StarsAt(level) + 370 * m_number; }

    std::string m_name, m_token;
    int m_number = 0;
    int m_stage = 0;
};

void Send(const Visitor& to, KiiMsgType type) {
    bool isOver = false;
    // The callback writes to a local of this call, so the function must not return before it has
    // run. It is passed twice, and whichever of the two is called ends the wait.
    const auto end = engine::Free([&] { isOver = true; });
    Inbox::UploadGameMessage(to.Id, type, "", end, end);
    while (!isOver) engine::Driver::RunFrames();
}

// Of three, two are friends: one wants a heart, one brings one. The third asks to be a friend, or is only suggested.
void Meet(int number) {
    const Visitor visitor(number);
    visitor.TakePlaces();
    visitor.PlayChallenge(number);
    // This test has to come before the next one, as 5 % 3 is 2 as well. Of the first six visitors
    // 0, 1, 3 and 4 become friends, 2 asks to be one and 5 is suggested.
    if (number % 6 == 5) return visitor.BeSuggested();
    if (number % 3 == 2) return visitor.Write(KiiMsgType::SendFriendRequest);
    Send(visitor, KiiMsgType::SendFriendRequest);
    // The player's request has gone out just before; the visitor now adds a record of its own that
    // names the player.
    visitor.Ask(Shared, {{"DataType", 2}, {"Value5", Player().UserId()}});
    const bool bringsHeart = number % 3 == 0;
    // For 0, 3, 6 and so on the player asks for a heart before the visitor sends one; for 1, 4, 7
    // it is the visitor who asks.
    if (bringsHeart) Send(visitor, KiiMsgType::AskHeart);
    visitor.Write(bringsHeart ? KiiMsgType::SendGiftHeart : KiiMsgType::AskHeart);
}

std::string Players(engine::Driver::Words words) {
    // A missing, surplus or unreadable word leaves no count, and is refused like a number below 1.
    const std::optional<int> count = words.size() == 1 ? engine::ParseNumber<int>(words[0]) : std::nullopt;
    if (!count || *count < 1) throw engine::Error("expected how many");
    const CloudLoginManager* login = CloudLoginManager::Instance;
    while (login != nullptr && login->CurrLoginState() == KiiLoginState::Logining) engine::Driver::RunFrames();
    if (login == nullptr || !login->IsLoggedIn()) throw engine::Error("the player isn't logged in");
    for (int i = 0; i < *count; ++i) Meet(i);
    bool isLoaded = false;
    const auto end = engine::Free([&] { isLoaded = true; });
    // The visitors have written to the server behind the game's back, so its own data are fetched
    // again before friends and messages are counted.
    CloudStore::RefreshPublicData(CloudLoginManager::Instance->CurrentUser(), end, end);
    while (!isLoaded) engine::Driver::RunFrames();
    Inbox::Instance->Refresh();
    std::vector<SocialUser>& outside = SocialDatas::Instance.FriendsOutsideGameList;
    // Starts at the present size, so a repeated command just fills up: with 5 there and N = 8,
    // entries 5 to 7 are added, with N = 3 none.
    for (int i = static_cast<int>(outside.size()); i < *count; ++i)
        outside.push_back({Names[i % std::size(Names)], std::to_string(i), std::to_string(i % 6 + 1)});
    return std::to_string(FriendList::All().size()) + " friends, " + std::to_string(Inbox::Shown().size()) +
           " messages";
}

}  // namespace

void RegisterFriendCommands() {
    engine::Driver::Register(
        "players",
        "players N                       so many others on the server: friends, and some who want "
        "to be; they write, too, and have played the challenge. As many friends of the social platform don't play yet",
        Players);
}

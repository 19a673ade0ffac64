#include "server/ServerFunctions.h"

#include <map>

#include "server/ChallengeResults.h"
#include "server/ChallengeRooms.h"
#include "server/Friends.h"
#include "server/Request.h"

namespace server {

namespace {

using engine::Json;

void CheckIsCaller(const Json& parameters, const char* name, const Caller& caller) {
    if (ReadPlayerId(engine::GetMember<std::string>(parameters, name)) != caller.Player)
        throw Refusal(Refusal::Reason::Forbidden, "only for oneself");
}

// How the functions of the challenge tell their success, with what changes in the player's record.
Json Success(const Json& changes) {
    return {{"code", "1001"}, {"return", {{"_customInfo", changes}}}};
}

Json ClearUser(Connection& connection, const Json& parameters, const Caller& caller) {
    CheckIsCaller(parameters, "userid", caller);
    Friends(connection, caller).RemoveAccount();
    return Json::object();
}

Json SyncFriends(Connection& connection, const Json& parameters, const Caller& caller) {
    return {{"friends", Friends(connection, caller).Sync(parameters.value("ids", Json::array()))}};
}

Json RemoveFriend(Connection& connection, const Json& parameters, const Caller& caller) {
    Friends(connection, caller).Remove(ReadPlayerId(engine::GetMember<std::string>(parameters, "id")).value_or(""));
    return Json::object();
}

Json BookResult(Connection& connection, const Json& parameters, const Caller& caller) {
    CheckIsCaller(parameters, "gameuserid", caller);
    return Success(ChallengeResults(connection, caller)
                       .Book(engine::GetMember<int>(parameters, "challengelevel"),
                             engine::GetMember<int64_t>(parameters, "challengescore")));
}

Json ChangeRoom(Connection& connection, const Json& parameters, const Caller& caller) {
    CheckIsCaller(parameters, "gameuserid", caller);
    const std::optional<Json> changes =
        ChallengeRooms(connection, caller).Join(engine::GetMember<int64_t>(parameters, "roomid"));
    return changes ? Success(*changes) : Json{{"code", "1002"}};
}

Json ListChallenge(Connection& connection, const Json& parameters, const Caller& caller) {
    CheckIsCaller(parameters, "gameuserid", caller);
    Json answer = ChallengeResults(connection, caller).Ranking();
    answer["code"] = "1001";
    answer["list2"] = ChallengeRooms(connection, caller).Open();
    return answer;
}

using Function = Json (*)(Connection& connection, const Json& parameters, const Caller& caller);
struct Entry {
    Function Run;
    bool Writes = true;
};

const std::map<std::string, Entry> Functions{{"clear_user", {ClearUser}},
                                             {"syncfriends", {SyncFriends}},
                                             {"del_friend", {RemoveFriend}},
                                             {"add_challengeData", {BookResult}},
                                             {"change_challengeRoom", {ChangeRoom}},
                                             {"query_challengeList", {ListChallenge, false}}};

}  // namespace

Json ServerFunctions::Call(const std::string& name, const Json& parameters, const Caller& caller, Database& database) {
    const auto found = Functions.find(name);
    if (found == Functions.end()) throw Refusal(Refusal::Reason::Missing, "no such function");
    Json answer;
    const Database::Work work = [&](Connection& connection) {
        answer = found->second.Run(connection, parameters, caller);
    };
    if (found->second.Writes)
        database.Write(work);
    else
        database.Read(work);
    return answer;
}

}  // namespace server

/*
 * Finds a function by the name the game sends and runs it for the caller. Call looks the name up
 * in Functions, whose entries share one signature. Writing wraps those that work on a Connection
 * into a transaction, while SyncFriends and ListChallenge get the database itself. Where the
 * parameters name the user who acts, that id is compared with the caller before anything else is
 * done.
 */
#include "server/ServerFunctions.h"

#include <map>

#include "server/ChallengeResults.h"
#include "server/ChallengeRooms.h"
#include "server/Friends.h"
#include "server/Request.h"

namespace server {

namespace {

using engine::Json;

// An id that can't be read gives no value, which equals no player, so it is refused like a
// stranger's.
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

Json SyncFriends(Database& database, const Json& parameters, const Caller& caller) {
    // Without "ids" the list is empty, which is no error.
    return {{"friends", Friends::Sync(database, parameters.value("ids", Json::array()), caller)}};
}

Json RemoveFriend(Connection& connection, const Json& parameters, const Caller& caller) {
    // An id that can't be read goes on as an empty text instead of being refused here.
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
    // Where Join gives no value, the game gets the code 1002 in an ordinary answer, not a refusal.
    const std::optional<Json> changes =
        ChallengeRooms(connection, caller).Join(engine::GetMember<int64_t>(parameters, "roomid"));
    return changes ? Success(*changes) : Json{{"code", "1002"}};
}

Json ListChallenge(Database& database, const Json& parameters, const Caller& caller) {
    CheckIsCaller(parameters, "gameuserid", caller);
    Json answer;
    // This read ends before List goes to the database itself. The assignment replaces the whole
    // answer, so the code and the second list can only be added afterwards.
    database.Read([&](Connection& connection) { answer = ChallengeResults(connection, caller).Ranking(); });
    answer["code"] = "1001";
    answer["list2"] = ChallengeRooms::List(database, caller);
    return answer;
}

using Function = Json (*)(Database& database, const Json& parameters, const Caller& caller);

// As one transaction.
template <Json (*Work)(Connection&, const Json&, const Caller&)>
Json Writing(Database& database, const Json& parameters, const Caller& caller) {
    // Work is a template argument, not a parameter, so that each instance is a plain function that
    // fits into the map.
    Json answer;
    database.Write([&](Connection& connection) { answer = Work(connection, parameters, caller); });
    return answer;
}

const std::map<std::string, Function> Functions{{"clear_user", Writing<ClearUser>},
                                                {"syncfriends", SyncFriends},
                                                {"del_friend", Writing<RemoveFriend>},
                                                {"add_challengeData", Writing<BookResult>},
                                                {"change_challengeRoom", Writing<ChangeRoom>},
                                                {"query_challengeList", ListChallenge}};

}  // namespace

Json ServerFunctions::Call(const std::string& name, const Json& parameters, const Caller& caller, Database& database) {
    // An unknown name ends in a 404 before any transaction is opened.
    const auto found = Functions.find(name);
    if (found == Functions.end()) throw Refusal(Refusal::Reason::Missing, "no such function");
    return found->second(database, parameters, caller);
}

}  // namespace server

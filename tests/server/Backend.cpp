#include "server/Backend.h"

#include <cstdlib>

#include "engine/base/Errors.h"
#include "engine/base/Place.h"
#include "engine/base/Time.h"
#include "server/ChallengeRooms.h"

using namespace engine;

namespace {

constexpr const char* Root = "/api/apps/test/";

constexpr const char* Postgres = "postgresql://";  // the environment says the rest

HttpMethod MethodOf(const std::string& name) {
    if (name == "GET") return HttpMethod::Get;
    if (name == "PUT") return HttpMethod::Put;
    return name == "DELETE" ? HttpMethod::Delete : HttpMethod::Post;
}

}  // namespace

Backend::Server::Server(const std::string& place, const std::filesystem::path& records)
    : Address("http://127.0.0.1:" + std::to_string(Socket.Port())),
      Service({place, Address, records.empty() ? std::filesystem::path(InProject("assets/backend")) : records,
               /*TakesClock=*/true, InProject("assets/people")}),
      Http(Socket.Descriptor(), 2, [this](const server::HttpCall& call) { return Service.Handle(call); }) {}

Backend::Servers& Backend::OnPostgres() {
    static Servers servers;
    while (servers.size() < 2) servers.push_back(std::make_unique<Server>(Postgres, ""));
    server::Database(Postgres).Write([](server::Connection& connection) {
        for (const char* table : {"users", "tokens", "records", "bodies", "counters WHERE name <> 'tables'"})
            connection.Run(std::string("DELETE FROM ") + table);
        server::ChallengeRooms(connection, {.Now = Time::UtcNow()}).OpenEnough();
    });
    return servers;
}

Backend::Backend(std::string clock, const std::filesystem::path& records) : m_clock(std::move(clock)) {
    const bool isShared = std::getenv("PGHOST") != nullptr && records.empty();
    m_place = isShared ? Postgres : (m_folder / "backend.db").string();
    if (isShared)
        m_servers = &OnPostgres();
    else
        m_own.push_back(std::make_unique<Server>(m_place, records));
}

Backend::Player Backend::Join(char digit, server::Dialect dialect) {
    Player player{Address(), "", "", 0, dialect, m_clock};
    const std::string name(32, digit), password(64, digit);
    const Reply registered = player.Ask(
        "POST", "users", {{"loginName", name}, {"password", password}, {"displayName", std::string(4, digit)}});
    if (registered.Code != 201 && registered.Code != 409) throw Error("can't register: " + registered.Text);
    const Reply loggedIn = player.Ask("POST", "/api/oauth2/token", {{"username", name}, {"password", password}});
    if (loggedIn.Code != 200) throw Error("can't log in: " + loggedIn.Text);
    player.Token = loggedIn.Body["access_token"];
    player.Id = loggedIn.Body["id"];
    const Json me = player.Ask("GET", "users/" + player.Id).Body;
    player.Number = dialect == server::Dialect::Second ? me["numid"].get<int64_t>()
                                                       : std::atoll(me["emailAddress"].get<std::string>().c_str());
    return player;
}

Backend::Reply Backend::Player::Ask(const std::string& method, const std::string& path, const Json& body) const {
    return Send(method, path, body.is_null() ? "" : PrintJson(body));
}

Backend::Reply Backend::Player::Send(const std::string& method, const std::string& path,
                                     const std::string& body) const {
    const std::string address = Address + (path.starts_with('/') ? "" : Root) + path;
    const auto request = std::make_shared<HttpRequest>(address, MethodOf(method));
    if (method == "PATCH") request->SetHeader("X-HTTP-Method-Override", "PATCH");
    if (Speaks == server::Dialect::First) {
        request->SetHeader("x-kii-appid", "test");
        if (!Token.empty()) request->SetHeader("Authorization", "Bearer " + Token);
    } else {
        request->SetHeader("hestor-token", Token);
    }
    if (!SocialToken.empty()) request->SetHeader("social-token", SocialToken);
    if (!Clock.empty()) request->SetHeader("game-clock", Clock);
    request->Body = body;
    request->Send();
    if (!Http::Wait(20)) throw Error("the server doesn't answer");
    Http::Pump();
    if (request->Answer() == nullptr) throw Error("no answer to " + method + " " + path);
    Reply reply{request->Answer()->StatusCode, nullptr, request->Answer()->Data, request->Answer()->Header("date")};
    if (reply.Text.starts_with('{')) reply.Body = ParseJson(reply.Text);
    return reply;
}

Backend::Reply Backend::Player::Write(int type, const Player& other, const Json& more) const {
    Json message{{"DataType", 1}, {"_owner", other.Id}, {"Value1", type}, {"Value4", Id}};
    message.update(more);
    return Ask("POST", "buckets/GameUserShareData/objects", message);
}

Backend::Reply Backend::Player::BeFriends(const Player& other) const {
    return Ask("POST", "buckets/GameUserShareData/objects", {{"DataType", 2}, {"Value5", other.Id}});
}

Json Backend::Player::Find(const std::string& bucket, const Json& clause) const {
    const Reply reply = Ask("POST", "buckets/" + bucket + "/query", {{"bucketQuery", {{"clause", clause}}}});
    return reply.Code == 200 ? reply.Body["results"] : Json(reply.Code);
}

Json Backend::Player::Call(const std::string& function, const Json& parameters) const {
    const Reply reply = Ask("POST", "server-code/versions/current/" + function, parameters);
    return reply.Code == 200 ? reply.Body["returnedValue"] : Json(reply.Code);
}

Json All() {
    return {{"type", "all"}};
}
Json Equal(const std::string& field, const Json& value) {
    return {{"type", "eq"}, {"field", field}, {"value", value}};
}
Json Above(const std::string& field, int limit) {
    return {{"type", "range"}, {"field", field}, {"lowerLimit", limit}, {"lowerIncluded", false}};
}
Json Both(const Json& one, const Json& other) {
    return {{"type", "and"}, {"clauses", Json::array({one, other})}};
}

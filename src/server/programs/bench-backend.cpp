// How fast the back end is with many players: what each query takes, how many requests it answers in a second when a
// third of them write, and how many writes its store takes. The players are made once and stay in the file.
#include <thread>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Place.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "server/Ids.h"
#include "server/LoopbackSocket.h"
#include "server/RecordTable.h"
#include "server/Service.h"

using namespace server;
using engine::Json;

namespace {

// The first Levels * BoardRows = 40,000 players give each of the 2000 boards its 20 rows. A
// million players put 1000 into each room.
constexpr int Levels = 2000, Rooms = 1000, BoardRows = 20;
// AddPlayer stores results under this day, and Ask sends the time with each request, so that
// queries for today find them. A file filled with another value keeps the results of that day,
// because Fill leaves the players who exist untouched.
constexpr const char* Now = "2026-12-23T12:00:00";  // the players' day, in every run

// Eight fixed characters and sixteen hexadecimal digits make 24, and the buffer has one more for
// the final zero. The id of player 255 ends in 00ff.
std::string IdOf(int player) {
    char id[25];
    std::snprintf(id, sizeof id, "65a00000%016x", static_cast<unsigned>(player));
    return id;
}
// Follows from the number alone, so a client can ask as a given player without a list of tokens.
// AddPlayer stores only the hash of it.
std::string TokenOf(int player) {
    return std::string(40, '0') + IdOf(player);
}

// A player with his public record, a friend, a result of today, and now and then a row on a board, a comment and a
// suggestion.
void AddPlayer(Connection& connection, int player, engine::DateTime now) {
    const Caller caller{IdOf(player), Dialect::Second, now, ""};
    const std::string name = "User" + std::to_string(player);
    const Json record{{"displayName", name},
                      {"AvailabeStage", player % Levels},
                      {"HeadUrl", "1"},
                      {"ChallengeRoomId", player % Rooms + 10001},
                      {"Stars", std::string(100, '3')}};
    // The account number is the player's plus 10001. Fill relies on that when it takes 10000 off
    // the highest one to learn how many players there are.
    connection.Run("INSERT INTO users VALUES ($1, $2, $3, '', 0, $4)",
                   {caller.Player, int64_t{player} + 10001, "bench " + name, engine::PrintJson(record)});
    connection.Run("INSERT INTO tokens VALUES ($1, $2, 0)", {HashToken(TokenOf(player)), caller.Player});
    RecordTable table(connection);
    const auto add = [&](const Bucket& bucket, Json keys, const std::string& day = "") {
        Record made{"", caller.Player, 0, 0, std::move(keys), day};
        table.Store(bucket, made, caller);
    };
    add(OneBucket("GameUserShareData", 6), {{"DataType", 6}, {"Value1", 0}});
    // Flipping the last bit pairs the players: 6 and 7 name each other, and so do 8 and 9. Queries
    // and TimeAll find the friend by the same rule.
    add(OneBucket("GameUserShareData", 2), {{"DataType", 2}, {"Value5", IdOf(player ^ 1)}, {"Value6", name}});
    // The score holds the level in its ten millions and the points below: player 7 gets level 3
    // and 30,000,007. The points stay under 99,991 and can't spill into the level.
    add(OneBucket("GameChallenge"), {{"RoomId", player % Rooms + 10001},
                                     {"ChallengeDay", now.Date().ToIso() + "Z"},
                                     {"ChallengeLevel", player % 5 + 1},
                                     {"ChallengeScore", (player % 5 + 1) * 10'000'000 + player % 99'991},
                                     {"ChallengeName", name},
                                     {"HeadImg", 1},
                                     {"HeadUrl", "1"},
                                     {"UserId", caller.Player}});
    // The first thousand players each bring the room they play in themselves: player 5 makes room
    // 10006. Later players only share these rooms.
    if (player < Rooms)
        add(OneBucket("GameChallengeRooms"),
            {{"RoomId", player + 10001}, {"EmptyPosition", player}, {"ChallengeDay", ""}, {"Top3User", Json::array()}});
    if (player < Levels * BoardRows)
        add(OneBucket("NewGameLevel"), {{"Level", player % Levels + 1},
                                        {"Tag", "Stage"},
                                        {"Score", player},
                                        {"StarNum", 1},
                                        {"UserId", caller.Player},
                                        {"DisplayName", name},
                                        {"Head", "1"}});
    // The number is divided by ten first, because only multiples of ten get here: player 20
    // comments on level 3. Without that only the levels 1, 11, 21 and so on would have comments.
    if (player % 10 == 0)
        add(OneBucket("StageComment"), {{"Level", player / 10 % Levels + 1},
                                        {"Sentiment", player % 97},
                                        {"Comment", "Hard!"},
                                        {"DisplayName", name},
                                        {"HeadUrl", "1"},
                                        {"CommentState", 0}});
    if (player % 10 == 1)
        add(OneBucket("GameFriendNomination"), {{"UserId", caller.Player}, {"DisplayName", name}}, "2026357");
}

// Adds only the players who are missing. They are made in the order of their numbers, so the
// highest tells where to go on: 15000 means that 5000 are there, and player 5000 is next. Where
// the file has more than are wanted, nothing is added.
void Fill(const std::string& file, int players) {
    Database database(file);
    int there = 0;
    database.Read([&](Connection& connection) {
        there = static_cast<int>(connection.Number("SELECT MAX(number) - 10000 FROM users", {}));
    });
    constexpr int AtOnce = 5000;
    // An empty table has no highest number; the start must not fall below 0 then.
    for (int next = std::max(there, 0); next < players; next += AtOnce)
        database.Write([&](Connection& connection) {
            // The last batch stops at the end of the players: with 12,000 it makes those from
            // 10,000 to 11,999.
            for (int i = next; i < std::min(next + AtOnce, players); ++i)
                AddPlayer(connection, i, engine::DateTime::Parse(Now));
        });
}

// A game's connection.
class Client {
public:
    explicit Client(int port) : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int on = 1;
        // Otherwise a small request could be held back until earlier data is acknowledged, and
        // that wait would be measured as the back end's.
        setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        if (connect(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
            throw engine::Error("no connection");
    }
    ~Client() { close(m_socket); }
    // A copy would close the same descriptor a second time.
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    // Answers the length of the answer's body.
    size_t Ask(int player, const std::string& path, const Json& body, bool isChange = false) {
        // A null body makes a GET without content, anything else a POST.
        const std::string text = body.is_null() ? "" : engine::PrintJson(body);
        const std::string request = (body.is_null() ? "GET" : "POST") + (" /api/apps/bench/" + path) +
                                    " HTTP/1.1\r\nHost: bench\r\ngame-clock: " + Now +
                                    "\r\nhestor-token: " + TokenOf(player) +
                                    (isChange ? "\r\nX-HTTP-Method-Override: PATCH" : "") +
                                    "\r\nContent-Length: " + std::to_string(text.size()) + "\r\n\r\n" + text;
        // MSG_NOSIGNAL keeps a closed connection from ending the program with SIGPIPE. The loss
        // then shows in recv below.
        send(m_socket, request.data(), request.size(), MSG_NOSIGNAL);
        std::string answer;
        char bytes[65536];
        while (true) {
            // The connection stays open after an answer, so its end must be found by the length it
            // states. That has to stand before the blank line; where it is missing, npos fails the
            // comparison and more is read.
            const size_t end = answer.find("\r\n\r\n"), length = answer.find("Content-Length: ");
            if (end != std::string::npos && length < end) {
                // 16 is the length of "Content-Length: ". The answer is complete with the headers,
                // the 4 bytes of the blank line and the body: headers up to 80 and a body of 200
                // make 284 bytes.
                const size_t whole = std::strtoul(&answer[length + 16], nullptr, 10);
                if (answer.size() >= end + 4 + whole) {
                    // In "HTTP/1.1 200" the first digit of the status is at index 9. Any status
                    // outside the two hundreds ends the measurement with an error.
                    if (answer[9] != '2') throw engine::Error(path + ": " + answer);
                    return whole;
                }
            }
            const ssize_t count = recv(m_socket, bytes, sizeof bytes, 0);
            if (count <= 0) throw engine::Error("the server has hung up");
            answer.append(bytes, static_cast<size_t>(count));
        }
    }

private:
    int m_socket;
};

Json Equal(const char* field, const Json& value) {
    return {{"type", "eq"}, {"field", field}, {"value", value}};
}
Json Above(const char* field, int64_t value) {
    return {{"type", "range"}, {"field", field}, {"lowerLimit", value}, {"lowerIncluded", false}};
}
// What is in `more`, such as a sort order or a count, goes into the query itself; `page`, with
// limits and keys, goes beside it. Without clauses the query asks for all records.
Json Find(const std::vector<Json>& clauses, const Json& more = Json::object(), const Json& page = Json::object()) {
    Json query{{"clause", clauses.empty() ? Json{{"type", "all"}} : Json{{"type", "and"}, {"clauses", clauses}}}};
    query.update(more);
    Json document{{"bucketQuery", query}};
    document.update(page);
    return document;
}

struct Asked {
    const char* Name;
    std::string Path;
    std::function<Json(int player)> Body;
};

// The functions are called after this one has returned, so those that use its locals capture them
// by copy.
std::vector<Asked> Queries(const std::string& today) {
    const Json counting{{"aggregations", Json::array({{{"type", "COUNT"}, {"putAggregationInto", "count_field"}}})}};
    const auto room = [](int player) { return Equal("RoomId", player % Rooms + 10001); };
    const Json day = Equal("ChallengeDay", today), newest{{"orderBy", "_created"}, {"descending", true}};
    // The digits must be the day that AddPlayer gives the suggestions, or these queries look into
    // another bucket.
    const std::string suggestions = "buckets/GameFriendNomination2026357/query";
    return {
        {"a player's record", "users/EMAIL:10500", [](int) { return Json(); }},
        {"shared records", "buckets/GameUserShareData/query", [](int p) { return Find({Equal("_owner", IdOf(p))}); }},
        {"a player's friends", "buckets/GameUserShareData/query",
         [](int p) {
             return Find({Equal("_owner", IdOf(p)), Equal("DataType", 2)});
         }},
        {"a level's board", "buckets/NewGameLevel/query",
         [](int p) {
             return Find({Equal("Level", p % Levels + 1), Equal("Tag", "Stage")});
         }},
        {"rank in the room", "buckets/GameChallenge/query",
         [=](int p) {
             return Find({room(p), Above("ChallengeScore", 20'000'000), day}, counting);
         }},
        {"scores to beat", "buckets/GameChallenge/query",
         [=](int p) {
             // The limit is the one with which ChallengeResults asks for rivals.
             return Find({room(p), day, Equal("ChallengeLevel", 2), Above("ChallengeScore", 0)}, Json::object(),
                         {{"bestEffortLimit", 200}});
         }},
        {"comments", "buckets/StageComment/query", [](int p) { return Find({Equal("Level", p % Levels + 1)}); }},
        {"own comments", "buckets/StageComment/query",
         [](int p) {
             return Find({Equal("Level", p % Levels + 1), Equal("_owner", IdOf(p))});
         }},
        {"own suggestion", suggestions, [](int p) { return Find({Equal("_owner", IdOf(p))}); }},
        {"number of suggestions", suggestions, [=](int) { return Find({}, counting); }},
        {"suggestions", suggestions,
         [=](int p) {
             // The key changes with the player, up to 10/9989, so that the calls don't all ask for
             // the same page.
             return Find({}, newest, {{"paginationKey", "10/" + std::to_string(p % 9990)}, {"bestEffortLimit", 10}});
         }},
        {"a challenge's ranking", "server-code/versions/current/query_challengeList",
         [](int p) {
             return Json{{"gameuserid", IdOf(p)}};
         }},
        {"friends' progress", "server-code/versions/current/syncfriends",
         [](int p) {
             return Json{{"ids", {IdOf(p ^ 1)}}};
         }},
    };
}

// One client asks one thing at a time, so each time is that of a request without competition.
void TimeQueries(int port, int players) {
    Client client(port);
    std::printf("%-24s %8s %8s   ms\n", "", "middle", "slowest");
    // The Z belongs to the day as AddPlayer stores it; without it the comparison by day would not
    // match.
    for (const Asked& asked : Queries(engine::DateTime::Parse(Now).Date().ToIso() + "Z")) {
        std::vector<double> times;
        for (int i = 0; i < 200; ++i) {
            // The large step scatters the requests over the file instead of asking for neighbours:
            // with a million players, step 127 gives 1,005,713 and so player 5713.
            const int player = i * 7919 % players;
            // Made before the clock starts, so that building the query isn't measured.
            const Json body = asked.Body(player);
            const double start = engine::Time::RealTime();
            client.Ask(player, asked.Path, body);
            times.push_back((engine::Time::RealTime() - start) * 1000);
        }
        std::ranges::sort(times);
        std::printf("%-24s %8.2f %8.2f\n", asked.Name, times[times.size() / 2], times.back());
    }
}

// Of three requests one reads a board, one a player, and one writes.
void TimeAll(int port, int players, int seconds) {
    // Declared before the threads, which are joined when `games` is destroyed and count in it
    // until then.
    std::atomic<int> answers = 0;
    std::vector<std::jthread> games;
    for (int game = 0; game < 32; ++game)
        games.emplace_back([&, game](const std::stop_token& stop) {
            // An exception that left a thread's function would end the whole program.
            engine::Guard("game", [&] {
                Client client(port);
                // Each game takes every 32nd number from its own on, so no two share one. As 32
                // isn't a multiple of 3, each game still goes through the three kinds of request.
                // Only answered requests are counted.
                for (int i = game; !stop.stop_requested(); i += 32, ++answers) {
                    // Numbers from 271,182 on would overflow an int when multiplied by 7919.
                    const int player = static_cast<int>(int64_t{i} * 7919 % players);
                    if (i % 3 == 0)
                        client.Ask(player, "users/" + IdOf(player), {{"Gold", i}});
                    else if (i % 3 == 1)
                        client.Ask(player, "buckets/NewGameLevel/query",
                                   Find({Equal("Level", player % Levels + 1), Equal("Tag", "Stage")}));
                    else
                        client.Ask(player, "users/" + IdOf(player ^ 1), nullptr);
                }
            });
        });
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    for (std::jthread& game : games) game.request_stop();
    std::printf("%d requests a second\n", answers / seconds);
}

// What an update of a player's record costs the store alone.
void TimeWrites(const std::string& file, int players, int seconds) {
    // The server is still up, but the clients of TimeAll have ended with it and send nothing
    // meanwhile.
    Database database(file);
    const double end = engine::Time::RealTime() + seconds;
    int writes = 0;
    for (; engine::Time::RealTime() < end; ++writes)
        database.Write([&](Connection& connection) {
            const std::string player = IdOf(static_cast<int>(int64_t{writes} * 7919 % players));
            // Loading is part of the measured cost, since the whole record is read, changed and
            // stored again.
            Json record = Accounts::Load(connection, player);
            record["Gold"] = writes;
            Accounts::Store(connection, player, record);
        });
    std::printf("%d writes a second in the store\n", writes / seconds);
}

}  // namespace

int main(int count, char** words) {
    if (count < 2) {
        std::puts("bench-backend FILE [PLAYERS]");
        return 1;
    }
    // A number that can't be read counts as a million, too.
    const int players = count > 2 ? engine::ParseNumber<int>(words[2]).value_or(1'000'000) : 1'000'000;
    const bool isDone = engine::Guard("bench-backend", [&] {
        Fill(words[1], players);
        // Port 0 lets the system choose a free one, which the clients learn from Port().
        const LoopbackSocket socket(0);
        Service service({words[1], "http://127.0.0.1", engine::InProject("assets/backend"), /*TakesClock=*/true});
        // Its handler refers to the service, so it is declared later and destroyed first.
        const HttpServer http(socket.Descriptor(), 8, [&](const HttpCall& call) { return service.Handle(call); });
        TimeQueries(socket.Port(), players);
        TimeAll(socket.Port(), players, 5);
        TimeWrites(words[1], players, 5);
    });
    return isDone ? 0 : 1;
}

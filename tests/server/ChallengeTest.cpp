#include <chrono>
#include <thread>

#include <gtest/gtest.h>

#include "server/Backend.h"
#include "server/ChallengeResults.h"
#include "server/ChallengeRooms.h"
#include "server/Ids.h"

using namespace engine;

namespace {

constexpr const char *Today = "2026-12-22T10:00:00", *Tomorrow = "2026-12-23T09:00:00";

class Challenge : public testing::Test {
protected:
    Backend::Player JoinRoom(char digit) {
        Backend::Player player = backend.Join(digit);
        EXPECT_EQ(Change(player, 10001)["code"], "1001");
        return player;
    }
    static Json Change(const Backend::Player& player, int room) {
        return player.Call("change_challengeRoom", {{"gameuserid", player.Id}, {"roomid", room}, {"emptypos", 1000}});
    }
    static Json Book(const Backend::Player& player, int level, int points) {
        return player.Call("add_challengeData", {{"challengescore", points + level * 10'000'000},
                                                 {"challengelevel", level},
                                                 {"useraccount", ""},
                                                 {"emptypos", 1000},
                                                 {"roomid", 10001},
                                                 {"gameuserid", player.Id}});
    }
    static Json List(const Backend::Player& player) {
        return player.Call("query_challengeList", {{"gameuserid", player.Id}, {"roomid", 10001}});
    }

    // So many players, without their games.
    void Crowd(int count, const std::function<void(server::Connection&, const server::Caller&, int)>& each) {
        server::Database database(backend.Place());
        database.Write([&](server::Connection& connection) {
            for (int i = 0; i < count; ++i) {
                const DateTime now = DateTime::Parse(Today);
                const server::Caller caller{server::NewId(now), server::Dialect::Second, now, ""};
                connection.Run("INSERT INTO users VALUES ($1, $2, $3, '', 0, '{}')",
                               {caller.Player, int64_t{20000 + i}, "crowd " + std::to_string(i)});
                server::ChallengeRooms(connection, caller).Join(10001);
                each(connection, caller, i);
            }
        });
    }

    Backend backend{Today};
};

}  // namespace

TEST_F(Challenge, ADayWithItsReward) {
    Backend::Player ann = JoinRoom('a'), bob = JoinRoom('b');
    EXPECT_EQ(
        Book(ann, 2, 54'321)["return"]["_customInfo"],
        (Json{
            {"ChallengeDay", "2026_12_22"}, {"ChallengeLevel", 2}, {"ChallengeScore", 54'321}, {"ChallengeCount", 1}}));
    Book(bob, 3, 100);
    EXPECT_EQ(Book(ann, 1, 900'000)["return"]["_customInfo"]["ChallengeLevel"], 2);
    EXPECT_EQ(Book(ann, 6, 1), 400);
    EXPECT_EQ(ann.Call("add_challengeData", {{"gameuserid", bob.Id}, {"challengelevel", 5}}), 403);

    const Json list = List(ann);
    EXPECT_EQ(list["rank"], 2);
    EXPECT_EQ(list["usercount"], 2);
    EXPECT_EQ(list["list1"][0]["ChallengeName"], "bbbb");
    ASSERT_EQ(list["list2"].size(), 1u);
    EXPECT_EQ(list["list2"][0]["EmptyPosition"], 998);
    const Json best = ParseJson(list["list2"][0]["Top3User"].get<std::string>());
    ASSERT_EQ(best.size(), 3u);
    EXPECT_EQ(best[1]["ChallengeName"], "aaaa");
    EXPECT_EQ(best[2]["ChallengeName"], "");

    // The reward of yesterday waits, and a run that ends now counts for it; then the new day counts.
    ann.Clock = Tomorrow;
    EXPECT_EQ(List(ann)["rank"], 2);
    EXPECT_EQ(Book(ann, 4, 100)["return"]["_customInfo"]["ChallengeDay"], "2026_12_22");
    EXPECT_EQ(List(ann)["rank"], 1);
    ann.Ask("POST", "users/" + ann.Id, {{"ChallengeLevel", -1}, {"ChallengeDay", "2026_12_23"}});
    EXPECT_EQ(List(ann)["usercount"], 0);
    EXPECT_EQ(ann.Ask("GET", "users/me").Date, "Wed, 23 Dec 2026 09:00:00 GMT");
}

TEST_F(Challenge, WhoHasWonNoLevelIsLastAndNoDayIsBookedAhead) {
    const Backend::Player ann = JoinRoom('a'), bob = JoinRoom('b');
    Book(bob, 1, 100);
    ann.Ask("POST", "users/" + ann.Id, {{"ChallengeLevel", 0}, {"ChallengeDay", "2026_12_30"}});
    EXPECT_EQ(Book(ann, 0, 9'000)["return"]["_customInfo"]["ChallengeDay"], "2026_12_22");
    EXPECT_EQ(List(ann)["rank"], 2);
}

TEST_F(Challenge, WhoIsFarBehindSeesTheBestAndHisNeighbours) {
    const Backend::Player ann = JoinRoom('a');
    Crowd(40, [](server::Connection& connection, const server::Caller& caller, int i) {
        server::ChallengeResults(connection, caller).Book(1, 10'000'000 + (i + 1) * 100);
    });
    Book(ann, 1, 1050);  // ten are behind
    const Json list = List(ann);
    EXPECT_EQ(list["rank"], 31);
    ASSERT_EQ(list["list1"].size(), 20u);
    const auto points = [&](int place) { return list["list1"][place]["ChallengeScore"].get<int>() - 10'000'000; };
    EXPECT_EQ(points(9), 3100);
    EXPECT_EQ(points(10), 1500);
    EXPECT_EQ(points(15), 1050);
    EXPECT_EQ(points(19), 700);
}

TEST_F(Challenge, TheNextRoomOpensBeforeOneIsFull) {
    const Backend::Player ann = JoinRoom('a');
    const auto nothing = [](auto&&...) {};
    Crowd(988, nothing);
    EXPECT_EQ(ann.Find("GameChallengeRooms", All()).size(), 1u);
    Book(ann, 1, 100);
    const Backend::Player bob = JoinRoom('b');
    const Json rooms = ann.Find("GameChallengeRooms", All());
    ASSERT_EQ(rooms.size(), 2u);
    EXPECT_EQ(rooms[0]["EmptyPosition"], 10);
    EXPECT_EQ(rooms[1]["RoomId"], 10002);

    // Whoever changes rooms begins the day anew.
    EXPECT_EQ(Change(ann, 10002)["return"]["_customInfo"]["ChallengeLevel"], -1);
    EXPECT_EQ(Change(ann, 10003)["code"], "1002");
    EXPECT_EQ(List(bob)["usercount"], 0);
    EXPECT_EQ(List(bob)["list2"][0]["EmptyPosition"], 11);
}

TEST_F(Challenge, WhoHasAResultStaysInAClosedRoomUntilItIsPaid) {
    const Backend::Player ann = JoinRoom('a'), bob = JoinRoom('b'), carl = backend.Join('c');
    Book(ann, 2, 100);
    server::Database(backend.Place()).Write([](server::Connection& connection) {
        server::RecordTable table(connection);
        const server::Bucket& bucket = server::OneBucket("GameChallengeRooms");
        server::Record room = table.Select({.Buckets = {&bucket}}).front();
        room.Keys["State"] = 0;
        table.Store(bucket, room, {.Now = DateTime::Parse(Today)});
    });
    const auto states = [](const Backend::Player& player) {
        const Json list = List(player);
        Json states = Json::object();
        for (const Json& room : list["list2"]) states[room["RoomId"].dump()] = room["State"];
        return states;
    };
    // Another room opens.
    EXPECT_EQ(states(carl), (Json{{"10002", 1}}));
    EXPECT_EQ(states(ann), (Json{{"10001", 1}, {"10002", 1}}));
    EXPECT_EQ(states(bob), (Json{{"10001", 0}, {"10002", 1}}));
    EXPECT_EQ(Change(carl, 10001)["code"], "1002");
    EXPECT_EQ(Change(bob, 10002)["code"], "1001");
    ann.Ask("POST", "users/" + ann.Id, {{"ChallengeLevel", -1}});
    EXPECT_EQ(states(ann)["10001"], 0);
}

TEST_F(Challenge, WhatHasRunOutGoesWithTheFirstRequestOfADay) {
    Backend::Player ann = backend.Join('a');
    const std::string suggestions = "GameFriendNomination2026356";
    ann.Ask("POST", "buckets/" + suggestions + "/objects", {{"UserId", ann.Id}});
    ann.Ask("POST", "buckets/AdsSource/objects", {{"source", "kept"}});
    const auto count = [&] { return ann.Find(suggestions, All()).size(); };
    ann.Clock = Tomorrow;
    EXPECT_EQ(count(), 1u);
    ann.Clock = "2026-12-25T10:00:00";
    for (int i = 0; i < 200 && count() > 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(count(), 0u);
    EXPECT_EQ(ann.Find("AdsSource", All()).size(), 1u);
    // A clock that ran ahead has not cleared the days before it.
    ann.Clock = "2027-12-22T10:00:00";
    ann.Find(suggestions, All());
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    ann.Clock = Today;
    ann.Ask("POST", "buckets/" + suggestions + "/objects", {{"UserId", ann.Id}});
    ann.Clock = "2026-12-26T10:00:00";
    for (int i = 0; i < 200 && count() > 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(count(), 0u);
}

TEST(OnAClockOfItsOwn, NothingRunsOutByTheMachines) {
    Backend backend("2020-01-05T10:00:00");
    const Backend::Player ann = backend.Join('a');
    ann.Ask("POST", "buckets/ChallengeWeekRank/objects", {{"Reputation", 40}, {"UserId", ann.Id}});
    // Some requests of a game don't go to the back end as such, and tell no clock.
    const Backend::Player probe{.Address = backend.Address()};
    probe.Ask("GET", "/");
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(ann.Find("ChallengeWeekRank", Equal("Week", 2)).size(), 1u);
}

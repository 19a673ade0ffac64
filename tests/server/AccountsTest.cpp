/*
 * Sends requests to a back end as one or several players and checks the status codes and records
 * that come back, from registration and log-in to saving, binding to a person and deletion. A
 * Backend::Player carries the address and credentials that Ask sends, so a copy with another token
 * or dialect acts as a second client. Where the answers don't show enough, a test opens the same
 * database through backend.Place() and reads or changes the rows itself. The Persons fixture uses
 * the back end's own played social platform as the source of ids and tokens. The OnPostgres tests
 * run only if PGHOST is set.
 */
#include <cstdlib>

#include <gtest/gtest.h>

#include "engine/base/Place.h"
#include "server/Backend.h"
#include "server/Friends.h"
#include "server/PostgresConnection.h"

using namespace engine;
using server::Dialect;

namespace {

Json Account(const std::string& name, const std::string& password) {
    return {{"loginName", name}, {"password", password}};
}

// Distinct keys k0, k1 and so on with tiny values, so that a record gets large by its number of
// members and not by its bytes.
Json Members(int count) {
    Json json = Json::object();
    for (int i = 0; i < count; ++i) json["k" + std::to_string(i)] = 1;
    return json;
}

}  // namespace

TEST(Accounts, RegisterOnceAndLogInWithThePasswordAlone) {
    Backend backend;
    const Backend::Player nobody{backend.Address(), "", ""};
    // Both have a form that is accepted. The first two requests spoil one of them each, so that a
    // 400 can be traced to the name or to the password.
    const std::string name(32, 'a'), password(64, 'p');
    EXPECT_EQ(nobody.Ask("POST", "users", Account("facebook-17", password)).Code, 400);
    EXPECT_EQ(nobody.Ask("POST", "users", Account(name, "12345678")).Code, 400);
    EXPECT_EQ(nobody.Ask("POST", "users", Account(name, password)).Code, 201);
    // A taken name is refused even with another password. The two log-ins below show that the
    // first password still counts and the second was not stored.
    EXPECT_EQ(nobody.Ask("POST", "users", Account(name, std::string(64, 'x'))).Code, 409);

    const auto logIn = [&](const std::string& word) {
        return nobody.Ask("POST", "/api/oauth2/token", {{"username", name}, {"password", word}});
    };
    EXPECT_EQ(logIn(std::string(64, 'x')).Code, 401);
    const Json answer = logIn(password).Body;
    EXPECT_EQ(answer["access_token"].get<std::string>().size(), 64u);
    EXPECT_TRUE(answer.contains("_time"));

    const Backend::Player player{backend.Address(), answer["access_token"], answer["id"]};
    // The first number of a new back end. The three refused registrations above have used up none.
    EXPECT_EQ(player.Ask("GET", "users/me").Body["numid"], 10001);
    EXPECT_EQ(nobody.Ask("GET", "users/me").Code, 401);
}

TEST(Accounts, OneTokenServesBothDialects) {
    Backend backend;
    const Backend::Player second = backend.Join('a');
    // Same id and token, only the dialect differs, so differences in the answers come from the
    // dialect alone.
    Backend::Player first = second;
    first.Speaks = Dialect::First;
    const Json seen = first.Ask("GET", "users/me").Body;
    // The first dialect writes the id with a hyphen after its eighth character; the second writes
    // the same id without one.
    EXPECT_EQ(seen["userID"], second.Id.substr(0, 8) + "-" + second.Id.substr(8));
    EXPECT_EQ(seen["emailAddress"], "10001@number.invalid");
    EXPECT_FALSE(seen.contains("_time"));
    EXPECT_EQ(first.Ask("GET", "users/EMAIL:10001@number.invalid").Body["userID"], seen["userID"]);
    // The second dialect looks a player up by the bare number, where the first one above uses the
    // whole made-up address.
    EXPECT_EQ(second.Ask("GET", "users/EMAIL:10001").Body["_id"], second.Id);
}

TEST(Accounts, OthersSeeAProfileAndChangeNothing) {
    Backend backend;
    const Backend::Player ann = backend.Join('a'), bob = backend.Join('b');
    const Json record{{"AvailabeStage", 12}, {"Gold", 900}, {"HeadUrl", "3"}, {"LoginTime", "01/01/2000 00:00:00"}};
    const Backend::Reply saved = ann.Ask("POST", "users/" + ann.Id, record);
    EXPECT_EQ(saved.Code, 200);
    EXPECT_EQ(saved.Body["Gold"], 900);
    // The date that the client sent doesn't come back, so a game can't choose its own log-in time.
    EXPECT_NE(saved.Body["LoginTime"], record["LoginTime"]);

    const Json seen = bob.Ask("GET", "users/" + ann.Id).Body;
    EXPECT_EQ(seen["AvailabeStage"], 12);
    EXPECT_EQ(seen["displayName"], "aaaa");
    EXPECT_TRUE(seen.contains("LoginTime"));
    for (const char* secret : {"loginName", "Gold", "password"}) EXPECT_FALSE(seen.contains(secret)) << secret;

    EXPECT_EQ(bob.Ask("POST", "users/" + ann.Id, {{"Gold", 0}}).Code, 403);
    // Even the owner can't simply rename the account. The fixture Persons below shows the one
    // change of this name that is accepted, with a social token.
    EXPECT_EQ(ann.Ask("POST", "users/" + ann.Id, {{"loginName", std::string(32, 'c')}}).Code, 403);
    // What would end the log-in of everybody who reads it.
    for (const Json& bad : {Json{{"AvailabeStage", "many"}}, Json{{"HeadUrl", "http://elsewhere/kii-heads/1"}},
                            Json{{"Stars", "1,x"}}, Json{{"note", std::string(300 << 10, 'x')}}})
        EXPECT_GE(ann.Ask("POST", "users/" + ann.Id, bad).Code, 400) << PrintJson(bad).substr(0, 60);
}

TEST(Accounts, ManySmallKeysAreNoRecord) {
    Backend backend;
    const Backend::Player nobody{backend.Address()}, ann = backend.Join('a');
    const auto save = [&](const Json& keys) { return ann.Ask("POST", "users/" + ann.Id, keys).Code; };
    // The number of members is limited before anybody has logged in, here at a log-in that lacks
    // both name and password.
    EXPECT_EQ(nobody.Ask("POST", "/api/oauth2/token", Members(1001)).Code, 400);
    // 17 << 10 is 17408 bytes, too many for somebody without a token, though they are a single
    // member.
    EXPECT_EQ(nobody.Ask("POST", "users", {{"note", std::string(17 << 10, 'x')}}).Code, 413);
    // Nested members count too: twice 500 and the names a and b make 1002, although neither object
    // is large by itself.
    EXPECT_EQ(save({{"a", Members(500)}, {"b", Members(500)}}), 400);
    EXPECT_EQ(save({{"a", Members(900)}}), 200);
    // As large as the save before it, which was accepted. It is refused because it would be merged
    // with the stored 900 members, hence 413 here and 400 for a request that is too full by
    // itself.
    EXPECT_EQ(save({{"b", Members(900)}}), 413);
    // The refused save has left the record as it was.
    EXPECT_EQ(ann.Ask("GET", "users/me").Body["a"].size(), 900u);
}

// %ff decodes to a byte that UTF-8 never contains. Such a name must end in a plain 404 and not in
// an error from the database, which stores text.
TEST(Accounts, NothingHasANameThatIsNoText) {
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    for (const char* path : {"users/%ff", "users/LOGIN_NAME:%ff", "/kii-heads/%ff"})
        EXPECT_EQ(ann.Ask("GET", path).Code, 404) << path;
    EXPECT_EQ(ann.Ask("DELETE", "buckets/AdsSource/objects/%ff").Code, 404);
    // What counts registrations and saves by their address must not take these for something else.
    EXPECT_EQ(ann.Ask("POST", "users/" + ann.Id + "/%2e%2e/%2e%2e", {{"Gold", 1}}).Code, 404);
    // Decoded, these are an empty name, one dot, two dots and a name with a slash in it.
    for (const char* app : {"", "%2e", "%2e%2e", "a%2fb"})
        EXPECT_EQ(ann.Ask("POST", std::string("/api/apps/") + app + "/users", Account("", "")).Code, 404) << app;
}

TEST(Accounts, AClearedPlayerLeavesNothingBehind) {
    Backend backend;
    const Backend::Player ann = backend.Join('a'), bob = backend.Join('b');
    bob.Write(6, ann);
    EXPECT_EQ(ann.BeFriends(bob).Code, 201);
    // Call gives the bare status code if it is refused and the answer's object if it succeeds,
    // hence the two kinds of check.
    EXPECT_EQ(bob.Call("clear_user", {{"userid", ann.Id}}), 403);
    EXPECT_TRUE(ann.Call("clear_user", {{"userid", ann.Id}}).is_object());
    EXPECT_EQ(ann.Ask("GET", "users/me").Code, 401);
    EXPECT_EQ(bob.Ask("GET", "users/" + ann.Id).Code, 404);
    EXPECT_EQ(bob.Find("GameUserShareData", Equal("DataType", 2)).size(), 0u);
    // The name is free again, but the number isn't: ann had 10001 and bob 10002, so the newcomer
    // gets 10003 and can't be taken for ann.
    EXPECT_EQ(backend.Join('a').Number, 10003);
    // The other way to go, by deleting one's own record. It ends the token as well.
    EXPECT_EQ(bob.Ask("DELETE", "users/me").Code, 200);
    EXPECT_EQ(bob.Ask("GET", "users/me").Code, 401);
}

// Ann first leaves her id or name in as many places as the test can reach: share data, a
// friendship, a comment, a picture and the challenge. Then the rows that mention her are counted
// before and after the removal.
TEST(Accounts, APlayerWhomTheOperatorDeletesIsNamedNowhere) {
    Backend backend;
    const Backend::Player ann = backend.Join('a'), bob = backend.Join('b'), stranger = backend.Join('c');
    const auto make = [&](const std::string& bucket, const Json& keys) {
        const Backend::Reply made = ann.Ask("POST", "buckets/" + bucket + "/objects", keys);
        EXPECT_EQ(made.Code, 201) << made.Text;
        return made.Body["objectID"].get<std::string>();
    };
    bob.Write(6, ann);
    EXPECT_EQ(ann.BeFriends(bob).Code, 201);
    // Value3 carries her display name as free text, which a removal that goes by ids alone would
    // miss.
    for (const auto& [type, to] : {std::pair(1, bob), std::pair(2, bob), std::pair(6, stranger)})
        EXPECT_EQ(ann.Write(type, to, {{"Value3", "aaaa"}}).Code, 201) << type;
    make("StageComment", {{"DisplayName", "aaaa"},
                          {"HeadUrl", "1"},
                          {"Comment", "Hard!"},
                          {"Sentiment", 0},
                          {"CommentState", 0},
                          {"Level", 3}});
    // The inner call runs first and creates the object whose id the path needs; the picture is
    // then stored as its body.
    ann.Send("PUT", "buckets/HeadBucket/objects/" + make("HeadBucket", Json::object()) + "/body", "a picture");
    ann.Call("change_challengeRoom", {{"gameuserid", ann.Id}, {"roomid", 10001}});
    ann.Call("add_challengeData", {{"gameuserid", ann.Id}, {"challengelevel", 0}, {"challengescore", 500}});

    server::Database database(backend.Place());
    // Each string is a table with the start of a condition that LIKE completes, as in "users WHERE
    // id || data LIKE $1" with %aaaa%. The columns are joined so that one search covers them. A
    // row with both traces counts twice, so only zero is an exact result.
    const auto countTraces = [&] {
        int64_t count = 0;
        database.Read([&](server::Connection& connection) {
            // Bodies are counted whatever they hold, since a picture doesn't name its owner. Ann's
            // is the only one stored here.
            count = connection.Number("SELECT COUNT(*) FROM bodies", {});
            for (const char* row : {"users WHERE id || data", "tokens WHERE owner", "counters WHERE name",
                                    "records WHERE owner || section || data"})
                for (const std::string& trace : {ann.Id, std::string("aaaa")})
                    count +=
                        connection.Number("SELECT COUNT(*) FROM " + std::string(row) + " LIKE $1", {"%" + trace + "%"});
        });
        return count;
    };
    // Proves that the search finds something, without which the zero below would mean nothing.
    EXPECT_GT(countTraces(), 10);
    EXPECT_TRUE(server::Friends::RemovePlayer(database, ann.Number));
    EXPECT_EQ(countTraces(), 0);
    // Nobody has this number any more, which is reported as false and not as an error.
    EXPECT_FALSE(server::Friends::RemovePlayer(database, ann.Number));
    EXPECT_EQ(ann.Ask("GET", "users/me").Code, 401);
    EXPECT_EQ(bob.Ask("GET", "users/me").Code, 200);
}

// So his game begins a new account. Only a 401 leads there.
TEST(Accounts, ATokenEndsWithItsPlayer) {
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    // Removes only the player's row, past the server's own deletion, so that the token outlives
    // its owner.
    server::Database(backend.Place()).Write([&](server::Connection& connection) {
        connection.Run("DELETE FROM users WHERE id = $1", {ann.Id});
    });
    EXPECT_EQ(ann.Ask("GET", "users/me").Code, 401);
}

TEST(Accounts, ASaveNamesTheRecordThatItWasMergedWith) {
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    const auto save = [&](const Json& keys) { return ann.Ask("POST", "users/" + ann.Id, keys); };
    const int64_t version = ann.Ask("GET", "users/me").Body["_version"];
    // The version names the record that the game last saw. An accepted save raises it, so the same
    // number is out of date from then on.
    const Backend::Reply first = save({{"Stars", "3"}, {"_version", version}});
    EXPECT_EQ(first.Code, 200);
    EXPECT_GT(first.Body["_version"], version);
    // A second device, or the first after its answer was lost.
    EXPECT_EQ(save({{"Stars", "1,3"}, {"_version", version}}).Code, 412);
    // The refused save changed nothing. With the version just read, the game can merge and save
    // again.
    const Json now = ann.Ask("GET", "users/" + ann.Id).Body;
    EXPECT_EQ(now["Stars"], "3");
    EXPECT_EQ(save({{"Stars", "3,3"}, {"_version", now["_version"]}}).Code, 200);
    EXPECT_FALSE(backend.Join('b').Ask("GET", "users/" + ann.Id).Body.contains("_version"));
}

// Persons of the played platform, each with an id and a token from its log-in. The order of the
// members matters: ann and ben are made by Take, which asks through nobody, whose address comes
// from backend.
class Persons : public testing::Test {
protected:
    struct Person {
        std::string Id, Token;
    };
    Person Take(const std::string& name) {
        const Json answer = nobody.Ask("POST", "/v4.0/login", {{"person", name}}).Body;
        return {answer["id"], answer["access_token"]};
    }
    // The device is taken by value, so the token stays with this one request. The password is the
    // one of Join('a'), which lets a test show that it opens nothing in a person's name.
    static Backend::Reply LogIn(Backend::Player device, const std::string& name, const std::string& token) {
        device.SocialToken = token;
        return device.Ask("POST", "/api/oauth2/token", {{"username", name}, {"password", std::string(64, 'a')}});
    }
    // Binds an account to a person by saving the person's id as its login name, with the person's
    // token as proof.
    static int Bind(Backend::Player player, const Person& person) {
        player.SocialToken = person.Token;
        return player.Ask("POST", "users/" + player.Id, {{"loginName", person.Id}, {"UserType", 2}}).Code;
    }

    Backend backend;
    const Backend::Player nobody{backend.Address(), "", ""};
    const Person ann = Take("ann"), ben = Take("ben");
};

TEST_F(Persons, LogInWithThePlatformsTokenAlone) {
    // The token is good but the person has no account yet. That is a 404, unlike the 401 for a bad
    // token, so the game can tell that it has to register.
    EXPECT_EQ(LogIn(nobody, ann.Id, ann.Token).Code, 404);
    Backend::Player phone = nobody;
    phone.SocialToken = ann.Token;
    const Json record{{"loginName", ann.Id}, {"displayName", "Ann"}};
    EXPECT_EQ(phone.Ask("POST", "users", record).Code, 201);
    EXPECT_EQ(phone.Ask("POST", "users", record).Code, 409);
    EXPECT_EQ(LogIn(nobody, ann.Id, ann.Token).Code, 200);
    // Who knows the id alone, has another person's token, or one that nobody gave out.
    EXPECT_EQ(LogIn(nobody, ann.Id, "").Code, 401);
    EXPECT_EQ(LogIn(nobody, ann.Id, ben.Token).Code, 401);
    EXPECT_EQ(LogIn(nobody, ann.Id, "made up").Code, 401);
    phone.SocialToken = "";
    // A person's name can't be registered with a password in place of the token.
    EXPECT_EQ(phone.Ask("POST", "users", {{"loginName", ben.Id}, {"password", std::string(64, 'b')}}).Code, 400);
}

TEST_F(Persons, ADevicesAccountBecomesThatOfItsPerson) {
    const Backend::Player device = backend.Join('a'), other = backend.Join('b');
    device.Ask("POST", "users/" + device.Id, {{"Stars", "3,2"}});
    EXPECT_EQ(device.Ask("POST", "users/" + device.Id, {{"loginName", ann.Id}}).Code, 403);
    // Binding can be repeated with the same person. It fails with 409 if the person already has
    // another account, and with 403 if the account already belongs to somebody else.
    EXPECT_EQ(Bind(device, ann), 200);
    EXPECT_EQ(Bind(device, ann), 200);  // the first answer was lost
    EXPECT_EQ(Bind(other, ann), 409);
    EXPECT_EQ(Bind(device, ben), 403);
    // A save that only shows the token is one as any other.
    Backend::Player older = device;
    older.Speaks = Dialect::First;
    older.SocialToken = ann.Token;
    // Version 0 is out of date. If the login name and token made this a binding, it would pass
    // like the repeated one above; the 412 shows that the version is still compared.
    EXPECT_EQ(older.Ask("POST", "users/" + device.Id, {{"loginName", ann.Id}, {"_version", 0}}).Code, 412);

    Backend::Player phone = nobody;
    const Json answer = LogIn(nobody, ann.Id, ann.Token).Body;
    phone.Token = answer["access_token"];
    const Json record = phone.Ask("GET", "users/me").Body;
    EXPECT_EQ(record["Stars"], "3,2");
    EXPECT_EQ(record["loginName"], ann.Id);
    // The device's old name no longer leads to the account, even with its password. It is free, so
    // registering it below makes a new one.
    EXPECT_EQ(LogIn(nobody, std::string(32, 'a'), "").Code, 401);
    EXPECT_NE(backend.Join('a').Id, device.Id);
}

TEST_F(Persons, APlatformElsewhereIsAskedWhoseATokenIs) {
    const std::string platform = nobody.Address + "/v4.0/";
    EXPECT_EQ(server::DistantPlatform(platform, "people").OwnerOf(ann.Token), ann.Id);
    EXPECT_EQ(server::DistantPlatform(platform, "people").OwnerOf("made up"), "");
    // An empty owner means that the platform knows no such person for this app. A platform that
    // can't be reached throws instead, so that an outage isn't mistaken for a wrong token.
    EXPECT_EQ(server::DistantPlatform(platform, "another game").OwnerOf(ann.Token), "");
    EXPECT_THROW(server::DistantPlatform("http://127.0.0.1:1/", "people").OwnerOf(ann.Token), server::Refusal);
}

TEST_F(Persons, ThePlayedPlatformAnswersAsARealOne) {
    const auto ask = [&](const std::string& path, const std::string& token) {
        const auto request = std::make_shared<HttpRequest>(nobody.Address + "/v4.0/" + path);
        if (!token.empty()) request->SetHeader("Authorization", "Bearer " + token);
        request->Send();
        Http::Wait(20);
        Http::Pump();
        // Returns a copy, as the request ends with this function.
        return *request->Answer();
    };
    EXPECT_EQ(ParseJson(ask("me?fields=id,name", ann.Token).Data), (Json{{"id", ann.Id}, {"name", "Ann Sommer"}}));
    const Json first = ParseJson(ask("me/friends", ann.Token).Data)["data"][0];
    EXPECT_EQ(first["id"], ben.Id);
    const std::string address = first["picture"]["data"]["url"];
    EXPECT_EQ(address, nobody.Address + "/v4.0/" + ben.Id + "/picture");
    // These three bytes begin a JPEG. A picture is given out without a token.
    EXPECT_TRUE(ask(ben.Id + "/picture", "").Data.starts_with("\xff\xd8\xff"));
    // The path starts with a slash of its own, so the address has two in a row and must still be
    // understood.
    EXPECT_EQ(ask("/me/picture", ben.Token).Data, ask(ben.Id + "/picture", "").Data);
    for (const char* path : {"", "me", "me/friends"}) {
        EXPECT_EQ(ask(path, "").StatusCode, 400) << path;
        EXPECT_TRUE(ParseJson(ask(path, "").Data).contains("error")) << path;
    }
}

TEST(Accounts, WhoeverAsksLearnsThatTheBackEndAnswers) {
    Backend backend;
    EXPECT_EQ(Backend::Player({backend.Address(), "", ""}).Ask("GET", "/").Code, 200);
}

TEST(Accounts, TheNewestLogInWorksAfterAClockThatRanAhead) {
    // The clock stands a year ahead at first. After twelve log-ins the last one comes with an
    // earlier time, so its token looks older than the others; if tokens were dropped by time
    // alone, it would be the first to go.
    Backend ahead("2027-12-22T10:00:00");
    Backend::Player ann = ahead.Join('a');
    const auto logIn = [&](const char* clock) {
        ann.Clock = clock;
        const Json account{{"username", std::string(32, 'a')}, {"password", std::string(64, 'a')}};
        ann.Token = ann.Ask("POST", "/api/oauth2/token", account).Body["access_token"];
        return ann.Ask("GET", "users/me").Code;
    };
    for (int i = 0; i < 12; ++i) EXPECT_EQ(logIn("2027-12-22T10:00:00"), 200);
    EXPECT_EQ(logIn("2026-12-22T10:00:00"), 200);
}

TEST(Accounts, ALogInWithATokenNeedsNoRoomOnTheDisk) {
    Backend backend("", InProject("assets/backend"));  // in a file
    const Backend::Player ann = backend.Join('a');
    server::Database(backend.Place()).Write([](server::Connection& connection) {
        // Makes updates of users fail while reads still work. The 500 below shows that the trigger
        // is in force, so the 200 before it means that asking with a token doesn't depend on such
        // an update.
        connection.Run("CREATE TRIGGER full BEFORE UPDATE ON users BEGIN SELECT RAISE(ABORT, 'disk is full'); END");
    });
    EXPECT_EQ(ann.Ask("GET", "users/me").Code, 200);
    EXPECT_EQ(ann.Ask("POST", "users/" + ann.Id, {{"Gold", 1}}).Code, 500);
}

TEST(OnPostgres, AMachineThatTakesNoWritesIsPassedOver) {
    if (std::getenv("PGHOST") == nullptr) GTEST_SKIP() << "a file has no machines";
    // Decoded, the option is "-c default_transaction_read_only=on", which makes the session refuse
    // writes as a standby would.
    const std::string readsOnly = "?options=-c%20default_transaction_read_only%3Don";
    EXPECT_THROW(server::PostgresConnection("postgresql://" + readsOnly), Error);
    // An address that asks for any kind of session is taken at its word, so the refusal above is
    // only the default.
    EXPECT_NO_THROW(server::PostgresConnection("postgresql://" + readsOnly + "&target_session_attrs=any"));
}

TEST(OnPostgres, ARestartedDatabaseIsNotNoticed) {
    if (std::getenv("PGHOST") == nullptr) GTEST_SKIP() << "a file has no connections";
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    server::Database(backend.Place()).Read([](server::Connection& connection) {
        // Ends the other connections, among them those the back end keeps open, but spares the one
        // that runs this statement. The next save must succeed at the first try.
        connection.Run("SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE pid <> pg_backend_pid()");
    });
    EXPECT_EQ(ann.Ask("POST", "users/" + ann.Id, {{"Gold", 7}}).Code, 200);
    EXPECT_EQ(ann.Ask("GET", "users/" + ann.Id).Body["Gold"], 7);
}

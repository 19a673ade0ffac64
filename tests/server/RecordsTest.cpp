/*
 * Tests the rules of the back end's record buckets over its HTTP interface: who may read, change
 * or delete a row, which values are refused, and which values the server works out itself. A test
 * sends requests as one player and then checks, often as another, what came back or what a query
 * now finds. Ask and Make carry JSON, while Send carries raw text, for malformed bodies and
 * pictures. Where no request can bring about the wanted state, a test writes to the back end's
 * database through RecordTable and goes on with requests.
 */
#include <chrono>
#include <thread>

#include <gtest/gtest.h>

#include "engine/services/Picture.h"
#include "server/Backend.h"
#include "server/RecordTable.h"

using namespace engine;

namespace {

// Rows of this bucket are told apart by their DataType, and the rules below differ with it: a code
// (3) is unique for its player, a count of likes (6) can be raised by others, a backup (4) is
// hidden from them.
constexpr const char* SharedData = "GameUserShareData";

class Records : public testing::Test {
protected:
    // Without an id this is the address to which new rows are posted; with one it names a single
    // row, for GET, PATCH and DELETE.
    static std::string Objects(const std::string& bucket, const std::string& id = "") {
        return "buckets/" + bucket + "/objects" + (id.empty() ? "" : "/" + id);
    }
    static Backend::Reply Make(const Backend::Player& player, const std::string& bucket, const Json& keys) {
        return player.Ask("POST", Objects(bucket), keys);
    }
    // A complete row that the server accepts. The Sentiment of 50 doesn't survive: LikesGrowByOne
    // starts from such a row and sees 1 after the first like.
    static Json Comment(int stage) {
        return {{"DisplayName", "Ann"}, {"HeadUrl", "1"},    {"Comment", "Hard!"},
                {"Sentiment", 50},      {"CommentState", 0}, {"Level", stage}};
    }

    // The pixels take four bytes each, so a side of 200 gives 160,000 bytes. Starting the product
    // with a size_t keeps the whole of it from being computed in int.
    static std::string Picture(int side) {
        return EncodeJpeg({side, side, std::vector<uint8_t>(size_t{4} * side * side, 200)});
    }

    // Must stand before the players: members are initialized in the order of their declaration,
    // and Join needs the back end.
    Backend backend;
    const Backend::Player ann = backend.Join('a'), bob = backend.Join('b');
};

}  // namespace

// Runs one row of each listed bucket through the same life: Ann makes it, both look for it by
// query and by id, Bob tries to change and delete it, and Ann deletes it at last.
TEST_F(Records, StrangersGetWhatTheTableAllows) {
    const std::string suggestions = "GameFriendNomination202645";
    const Json suggestion{{"UserId", ann.Id}, {"DisplayName", "Ann"}, {"TotalStar", "7"}};
    // A score holds the stars in its ten millions and the points below them: 10'000'500 is one
    // star and 500 points, so it agrees with the StarNum of 1.
    const Json row{{"Level", 3}, {"Tag", "Stage"}, {"Score", 10'000'500}, {"StarNum", 1}, {"UserId", ann.Id}};
    struct Case {
        std::string Bucket;
        Json Keys;
        bool IsSeen;
        int Change;  // the code that a stranger's change gets
    };
    for (const Case& test : {Case{SharedData, {{"DataType", 4}, {"Value2", "{}"}}, false, 403},
                             {"StageComment", Comment(3), true, 200},
                             {"NewGameLevel", row, true, 200},
                             {"AdsSource", {{"source", "campaign"}}, false, 403},
                             {suggestions, suggestion, true, 403},
                             {"HeadBucket", Json::object(), false, 403}}) {
        const Backend::Reply made = Make(ann, test.Bucket, test.Keys);
        // An ASSERT, because everything after it needs the id of the new row.
        ASSERT_EQ(made.Code, 201) << test.Bucket << made.Text;
        const std::string id = made.Body["objectID"];
        // Looks for the row by its id among the results of a query, as a player may also find
        // others that match. Rows with a Level are asked for by level as well.
        const auto sees = [&](const Backend::Player& player) {
            Json clause = Equal("_owner", ann.Id);
            if (test.Keys.contains("Level")) clause = Both(clause, Equal("Level", 3));
            for (const Json& record : player.Find(test.Bucket, clause))
                if (record["_id"] == id) return true;
            return false;
        };
        EXPECT_TRUE(sees(ann)) << test.Bucket;
        // The query leaves a hidden row out without an error, while asking for the same row by its
        // id below answers 403.
        EXPECT_EQ(sees(bob), test.IsSeen) << test.Bucket;
        EXPECT_EQ(ann.Ask("GET", Objects(test.Bucket, id)).Code, 200) << test.Bucket;
        EXPECT_EQ(bob.Ask("GET", Objects(test.Bucket, id)).Code, test.IsSeen ? 200 : 403) << test.Bucket;
        // An empty change is enough to learn whether changing is allowed. A row of NewGameLevel
        // must name its sender as UserId, and the 200 there doesn't mean that Ann's row was
        // changed: Bob gets a row of his own, as WhoReplacesARowWritesHisOwn shows.
        const Json nothing = test.Bucket == "NewGameLevel" ? Json{{"UserId", bob.Id}} : Json::object();
        EXPECT_EQ(bob.Ask("PATCH", Objects(test.Bucket, id), nothing).Code, test.Change) << test.Bucket;
        // Refused also where Bob's change was accepted. Ann's own DELETE has to come last, as the
        // checks before it need the row.
        EXPECT_EQ(bob.Ask("DELETE", Objects(test.Bucket, id)).Code, 403) << test.Bucket;
        EXPECT_EQ(ann.Ask("DELETE", Objects(test.Bucket, id)).Code, 200) << test.Bucket;
    }
    // Players can't create rows in these buckets, whether the server knows the name or not.
    for (const char* bucket : {"GameChallenge", "GameChallengeRooms", "GameInfoBucket", "NewGiftBags", "Unknown"})
        EXPECT_EQ(Make(ann, bucket, Json::object()).Code, 403) << bucket;
}

TEST_F(Records, WhatAnotherGameCannotReadIsRefused) {
    // Only the first entry names Json: it settles the element type of the list, and the braces
    // after it are converted to that. The refusals may carry different codes, so any from 400 up
    // will do.
    for (const Json& bad :
         {Json{{"DataType", 1}, {"Value1", "two"}, {"Value4", ann.Id}},
          {{"DataType", 1}, {"Value1", 2}, {"Value4", ann.Id}, {"Value5", "http://spy.example/kii-heads/1"}},
          {{"DataType", 1}, {"Value1", 2}, {"Value4", "nobody"}},
          {{"DataType", 2}, {"Value5", "nobody"}},
          {{"DataType", 3}, {"Value1", "CODE"}, {"Value2", "soon"}},
          {{"DataType", 4}, {"Value99", 1}},
          {{"DataType", 9}}})
        EXPECT_GE(Make(ann, SharedData, bad).Code, 400) << PrintJson(bad);
    // A score can't be sent in the name of somebody else: Ann sends it, but UserId names Bob.
    EXPECT_EQ(Make(ann, "NewGameLevel", {{"Level", 1}, {"Tag", "Stage"}, {"Score", 1}, {"UserId", bob.Id}}).Code, 400);
    EXPECT_EQ(Make(ann, "StageComment", {{"Level", 1}}).Code, 400);
    EXPECT_EQ(Make(ann, "StageCommentCount", {{"Count", 0}}).Code, 400);
    // A number sent as text may not be padded without end: 5,000 blanks before the 7 are refused,
    // though the text still ends in a number.
    const std::string blanks(5000, ' ');
    EXPECT_EQ(Make(ann, "GameFriendNomination202645", {{"TotalStar", blanks + "7"}}).Code, 400);
    for (const int type : {1, 6}) EXPECT_EQ(ann.Write(type, ann, {{"Value2", blanks}}).Code, 413) << type;
    // 40 << 10 makes a code of 40,960 characters. It is refused as a bad value with 400, not as
    // too large with 413 like the texts above.
    EXPECT_EQ(Make(ann, SharedData, {{"DataType", 3}, {"Value1", std::string(40 << 10, 'x')}}).Code, 400);
    // Send passes the text on as it is, which Ask can't do, since it takes a finished Json. These
    // brackets are never closed.
    EXPECT_EQ(ann.Send("POST", Objects(SharedData), "[[[").Code, 400);
    const std::string comment = Make(ann, "StageComment", Comment(3)).Body["objectID"];
    // A change is held to the rules for values as well, so a null can't take the place of a name
    // that was valid when the row was made.
    EXPECT_EQ(ann.Ask("PATCH", Objects("StageComment", comment), {{"DisplayName", nullptr}}).Code, 400);
}

// A use of a code is known by player, code and date together. The same three again count as a
// repeated request and get the first row's id; another date with the same code is a second use and
// gets 409.
TEST_F(Records, ACodeIsUsedOnce) {
    const auto use = [](const Backend::Player& player, const char* code, const char* date) {
        return Make(player, SharedData, {{"DataType", 3}, {"Value1", code}, {"Value2", date}});
    };
    const Backend::Reply first = use(ann, "SUMMER26", "2026-12-22T10:00:00");
    EXPECT_EQ(first.Code, 201);
    const std::string id = first.Body["objectID"];
    EXPECT_EQ(use(ann, "SUMMER26", "2026-12-22T10:00:00").Body["objectID"], id);  // the first answer was lost
    EXPECT_EQ(use(ann, "SUMMER26", "2026-12-22T10:00:01").Code, 409);
    // Not even the owner may change or delete the row. Either would free the code, and it could be
    // used again.
    EXPECT_EQ(ann.Ask("PATCH", Objects(SharedData, id), {{"Value1", "OTHER"}}).Code, 403);
    EXPECT_EQ(ann.Ask("DELETE", Objects(SharedData, id)).Code, 403);
    // The bar holds for one code and one player: Ann may still use another code, and Bob may use
    // the same one.
    EXPECT_EQ(use(ann, "WINTER26", "2026-12-22T10:00:01").Code, 201);
    EXPECT_EQ(use(bob, "SUMMER26", "2026-12-22T10:00:01").Code, 201);
}

// A like is sent as a new total, but the server takes it only as a sign that this player likes the
// row. Bob's three changes to 99 leave the count at 1, and Ann's makes it 2.
TEST_F(Records, LikesGrowByOne) {
    const std::string comment = Make(ann, "StageComment", Comment(3)).Body["objectID"];
    for (int i = 0; i < 3; ++i)  // each likes it once
        EXPECT_EQ(bob.Ask("PATCH", Objects("StageComment", comment), {{"Sentiment", 99}}).Body["Sentiment"], 1);
    EXPECT_EQ(ann.Ask("PATCH", Objects("StageComment", comment), {{"Sentiment", 99}}).Body["Sentiment"], 2);

    // Nobody has created this row in the test: a player has one row of DataType 6 from joining on,
    // and others can find it.
    const Json likes = bob.Find(SharedData, Both(Equal("_owner", ann.Id), Equal("DataType", 6)));
    ASSERT_EQ(likes.size(), 1u);
    const std::string id = likes[0]["_id"];
    EXPECT_EQ(bob.Ask("PATCH", Objects(SharedData, id), {{"Value1", 7}, {"Value2", 7}}).Body["Value1"], 1);
    // Sending a higher number doesn't help: Bob has already been counted, so the answer is 1
    // again.
    EXPECT_EQ(bob.Ask("PATCH", Objects(SharedData, id), {{"Value1", 8}}).Body["Value1"], 1);
    const int most = std::numeric_limits<int>::max();
    // The owner's number is taken as sent, unlike a stranger's. That lets the test put the count
    // at the largest int.
    EXPECT_EQ(ann.Ask("PATCH", Objects(SharedData, id), {{"Value1", most}}).Body["Value1"], most);
    // A new player is needed here, since a second like of Bob's wouldn't count anyway. His would
    // be the one to overflow the int, and the count stays where it is.
    EXPECT_EQ(backend.Join('c').Ask("PATCH", Objects(SharedData, id), {{"Value1", 8}}).Body["Value1"], most);
}

// The Count in a request is ignored, and the answer tells how many comments of that stage are
// stored. After the first comment on stage 3 a sent 0 comes back as 1; the comment on stage 4
// doesn't matter.
TEST_F(Records, AStagesCommentsAreCountedHere) {
    const std::string comment = Make(ann, "StageComment", Comment(3)).Body["objectID"];
    Make(ann, "StageComment", Comment(4));
    const Json count{{"Stage", 3}, {"Count", 0}};
    const Json first = Make(ann, "StageCommentCount", count).Body;
    EXPECT_EQ(first["Count"], 1);
    // A game that has sent a comment sends the number that it knows, too.
    Make(bob, "StageComment", Comment(3));
    const std::string id = first["objectID"];
    // Below, at and above what a game might expect after Bob's comment: whichever number it sends,
    // two comments are stored and the answer is 2.
    for (const int sent : {2, 3, 99})
        EXPECT_EQ(bob.Ask("PATCH", Objects("StageCommentCount", id), {{"Count", sent}}).Body["Count"], 2);
    // A stage has one row for its count. Creating it again, even as another player, gives the id
    // of the row that is there.
    EXPECT_EQ(Make(bob, "StageCommentCount", count).Body["objectID"], id);
    const auto known = [&] { return ann.Find("StageCommentCount", All())[0]["Count"]; };
    EXPECT_EQ(known(), 2);
    // The count falls without anybody touching its row, first by deleting a comment (2 to 1) and
    // then by deleting the account of the other author (1 to 0).
    ann.Ask("DELETE", Objects("StageComment", comment));
    EXPECT_EQ(known(), 1);
    bob.Ask("DELETE", "users/me");
    EXPECT_EQ(known(), 0);
    // Games ask for the counts of all stages at once, so nobody may fill the answer.
    EXPECT_EQ(Make(ann, "StageCommentCount", {{"Stage", 1001}, {"Count", 0}}).Code, 400);
}

// A game may send its result as a change of a rival's row that it has seen on the board. The
// server leaves that row alone and stores the result under the sender's name.
TEST_F(Records, WhoReplacesARowWritesHisOwn) {
    const auto row = [](const Backend::Player& player, int score) {
        return Json{
            {"Level", 3}, {"Tag", "Stage"}, {"Score", 10'000'000 + score}, {"StarNum", 1}, {"UserId", player.Id}};
    };
    const std::string anns = Make(ann, "NewGameLevel", row(ann, 100)).Body["objectID"];
    // Bob changes Ann's row by its id. The reply describes the row that was really written, so its
    // _id and _owner are what tells the two cases apart.
    const Backend::Reply reply =
        bob.Ask("PATCH", Objects("NewGameLevel", anns), {{"Score", 10'000'200}, {"UserId", bob.Id}});
    EXPECT_NE(reply.Body["_id"], anns);
    EXPECT_EQ(reply.Body["_owner"], bob.Id);
    // Bob's next result goes to the row that his PATCH created, so a player has one row for a
    // stage whichever way he sends.
    EXPECT_EQ(Make(bob, "NewGameLevel", row(bob, 300)).Body["objectID"], reply.Body["_id"]);
    // The owner can't move a row to another stage either.
    EXPECT_EQ(ann.Ask("PATCH", Objects("NewGameLevel", anns), {{"Level", 4}}).Code, 400);

    const Json clause = Both(Equal("Level", 3), Equal("Tag", "Stage"));
    const Json board = ann.Find("NewGameLevel", clause);
    ASSERT_EQ(board.size(), 2u);
    // The board is sorted with the best first: Bob's 300 points, sent last, stand before Ann's
    // 100, and Ann's row still has its old id.
    EXPECT_EQ(board[0]["Score"], 10'000'300);
    EXPECT_EQ(board[1]["_id"], anns);
}

// What counts is the date, not the time that has passed: a like at 23:00 and one at 01:00 are two
// hours apart but fall on two days, so the count goes from 1 to 2. The second like at 23:00
// changes nothing.
TEST_F(Records, APlayerIsLikedOnceADayByEach) {
    Backend clocked("2026-12-22T23:00:00");
    const Backend::Player one = clocked.Join('a');
    // Not const, because its Clock is set to the next day below.
    Backend::Player other = clocked.Join('b');
    const std::string id = other.Find(SharedData, Both(Equal("_owner", one.Id), Equal("DataType", 6)))[0]["_id"];
    const auto like = [&] { return other.Ask("PATCH", Objects(SharedData, id), {{"Value1", 1}}).Body["Value1"]; };
    EXPECT_EQ(like(), 1);
    EXPECT_EQ(like(), 1);
    other.Clock = "2026-12-23T01:00:00";
    EXPECT_EQ(like(), 2);
}

// A Sentiment of -100 marks a comment as hidden, and a like must not lift it to -99, neither from
// the author nor from another player.
TEST_F(Records, AHiddenCommentStaysHidden) {
    const std::string id = Make(ann, "StageComment", Comment(3)).Body["objectID"];
    // The number is written straight to the table, because a PATCH would count as a like and not
    // store what it is given.
    server::Database(backend.Place()).Write([&](server::Connection& connection) {
        server::RecordTable table(connection);
        const server::Bucket& bucket = server::OneBucket("StageComment");
        // Find's result is used unchecked, so the row must exist; it was created just above.
        server::Record comment = table.Find({&bucket}, id)->second;
        comment.Keys["Sentiment"] = -100;
        table.Store(bucket, comment, {.Now = DateTime::Parse("2026-12-22")});
    });
    for (const Backend::Player& player : {ann, bob})
        EXPECT_EQ(player.Ask("PATCH", Objects("StageComment", id), {{"Sentiment", 1}}).Body["Sentiment"], -100);
}

// A player has one row per stage, with his best score and his newest name, and a query for a stage
// gives the best twenty rows.
TEST_F(Records, ABoardKeepsEachPlayersBestAndTheBestTwenty) {
    // With the stars in the ten millions, one star more beats 900'000 points: 2 and 500 make
    // 20'000'500, 1 and 900'000 make 10'900'000.
    const auto send = [&](const Backend::Player& player, int stars, int points, const std::string& name = "") {
        return Make(player, "NewGameLevel",
                    {{"Score", stars * 10'000'000 + points},
                     {"StarNum", stars},
                     {"DisplayName", name},
                     {"UserId", player.Id},
                     {"Level", 7},
                     {"Tag", "Stage"}});
    };
    const auto board = [&] { return ann.Find("NewGameLevel", Both(Equal("Level", 7), Equal("Tag", "Stage"))); };
    EXPECT_EQ(send(ann, 2, 500, "Ann").Code, 201);
    // The worse result is no error. The answer holds the score that was kept, while the new name
    // is taken over.
    EXPECT_EQ(send(ann, 1, 900'000, "Anna").Body["Score"], 20'000'500);
    ASSERT_EQ(board().size(), 1u);
    EXPECT_EQ(board()[0]["StarNum"], 2);
    EXPECT_EQ(board()[0]["DisplayName"], "Anna");

    // Nineteen others are better than Bob.
    server::Database(backend.Place()).Write([&](server::Connection& connection) {
        // Scores from 30'000'000 to 30'000'018, which all beat Ann's 20'000'500. With her row the
        // board holds exactly twenty.
        for (int i = 0; i < 19; ++i) {
            // Counting from 10 keeps the ending at two digits, so these owners are all 24
            // characters long and different from one another.
            server::Record row{.Owner = std::string(22, '0') + std::to_string(10 + i),
                               .Keys = {{"Score", 30'000'000 + i}, {"StarNum", 3}, {"Level", 7}, {"Tag", "Stage"}}};
            server::RecordTable(connection)
                .Store(server::OneBucket("NewGameLevel"), row, {.Now = DateTime::Parse("2026-12-22")});
        }
    });
    // Bob's 10'000'100 is accepted but comes 21st, so Ann is still the last one on the board. His
    // 30'000'100 afterwards beats all nineteen and pushes her off.
    EXPECT_EQ(send(bob, 1, 100).Code, 201);
    EXPECT_EQ(board()[19]["UserId"], ann.Id);
    EXPECT_EQ(send(bob, 3, 100).Code, 201);  // sent anew, it finds its place
    EXPECT_EQ(board()[0]["UserId"], bob.Id);
    EXPECT_EQ(board().size(), 20u);
}

TEST_F(Records, ResultsThatNobodyCanReachAreRefused) {
    // The row that the bad ones are made from. It must be accepted itself, or the refusals below
    // would prove nothing.
    const Json good{{"Score", 20'001'000}, {"StarNum", 2}, {"Level", 1000}, {"Tag", "Riddle"}, {"UserId", ann.Id}};
    EXPECT_EQ(Make(ann, "NewGameLevel", good).Code, 201);
    for (const Json& bad :
         {Json{{"StarNum", 1}}, {{"StarNum", 3}}, {{"Score", 21'000'001}}, {{"Level", 1001}}, {{"Tag", "stage"}}}) {
        // A fresh copy for each case, with one key replaced, so the refusal is due to that key.
        // Stars of 1 or 3 no longer fit the 20'001'000, and 21'000'001 would be two stars with
        // more than a million points.
        Json keys = good;
        keys.update(bad);
        EXPECT_EQ(Make(ann, "NewGameLevel", keys).Code, 400) << PrintJson(bad);
    }
}

// The server sets the week by its own date and ignores the one sent. January 4, 2026 is a Sunday
// and falls in week 2, which fits weeks that start on Sunday with the one of January 1 as the
// first; by ISO rules it would be week 1.
TEST_F(Records, AWeekIsThePresentOne) {
    Backend clocked("2026-01-04T10:00:00");
    const Backend::Player player = clocked.Join('a');
    const Json row{{"Reputation", 30}, {"UserName", "Ann"}, {"Head", "1"}, {"UserId", player.Id}, {"Week", 53}};
    EXPECT_EQ(Make(player, "ChallengeWeekRank", row).Body["Week"], 2);
    EXPECT_EQ(player.Find("ChallengeWeekRank", Equal("Week", 2)).size(), 1u);
    EXPECT_EQ(player.Find("ChallengeWeekRank", Equal("Week", 53)).size(), 0u);
}

TEST_F(Records, ALongAnswerComesInPages) {
    // 256,000 characters each, so that the eleven backups are too much to be taken for small rows.
    const std::string large(250 << 10, 'x');
    for (int i = 0; i < 11; ++i)
        ASSERT_EQ(Make(ann, SharedData, {{"DataType", 4}, {"Value1", i}, {"Value2", large}}).Code, 201);
    size_t backups = 0, pages = 0;
    // Asks for at most four rows at a time. The key from one answer goes into the next request,
    // and an answer without a key is the last.
    Json query{{"bucketQuery", {{"clause", All()}}}, {"bestEffortLimit", 4}};
    while (true) {
        const Json answer = ann.Ask("POST", std::string("buckets/") + SharedData + "/query", query).Body;
        // The bucket holds rows of other types for Ann too, so only backups are counted. Eleven
        // were stored, and the oldest has made way for the newest.
        for (const Json& record : answer["results"]) backups += record["DataType"] == 4;
        ++pages;
        if (!answer.contains("nextPaginationKey")) break;
        query["paginationKey"] = answer["nextPaginationKey"];
    }
    EXPECT_EQ(backups, 10u);  // the newest
    EXPECT_EQ(pages, 3u);
}

// Also without a limit in the request an answer stops before it gets too large. It then carries a
// key for the rest.
TEST_F(Records, AnAnswerEndsAfterAFewMegabytes) {
    server::Database(backend.Place()).Write([&](server::Connection& connection) {
        for (int i = 0; i < 20; ++i) {
            server::Record record{.Owner = ann.Id, .Keys = {{"source", std::string(250 << 10, 'x')}}};
            server::RecordTable(connection)
                .Store(server::OneBucket("AdsSource"), record, {.Now = DateTime::Parse("2026-12-22")});
        }
    });
    const Json query{{"bucketQuery", {{"clause", All()}}}};
    const Backend::Reply reply = ann.Ask("POST", "buckets/AdsSource/query", query);
    EXPECT_LT(reply.Text.size(), size_t{5} << 20);
    // The key ends in the number of rows already given, so the next page starts where this one
    // stopped.
    EXPECT_EQ(reply.Body["nextPaginationKey"], "1000/" + std::to_string(reply.Body["results"].size()));
}

// A picture goes through three steps: make the record, upload the body, publish it. The upload
// takes any bytes from the owner up to a size, and publishing is where they must prove to be a
// picture.
TEST_F(Records, PublishedPicturesAreOpenToAll) {
    const std::string id = Make(ann, "HeadBucket", Json::object()).Body["objectID"],
                      body = Objects("HeadBucket", id) + "/body";
    // These bytes are how a JPEG begins, so it is the sender and not the content that is refused.
    EXPECT_EQ(bob.Send("PUT", body, "\xff\xd8\xff").Code, 403);
    EXPECT_EQ(ann.Send("PUT", body, "<script>").Code, 200);
    const auto publish = [&] { return ann.Ask("POST", body + "/publish", {{"expiresAt", 1}}); };
    EXPECT_EQ(publish().Code, 400);
    EXPECT_EQ(ann.Send("PUT", body, Picture(1100)).Code, 200);
    EXPECT_EQ(publish().Code, 400);  // no game draws it so large, and each would have to read it
    const std::string picture = Picture(200);
    EXPECT_EQ(ann.Send("PUT", body, picture).Code, 200);
    // 307,200 bytes are too many. The refused upload must leave the earlier picture in place,
    // which is the one read back below.
    EXPECT_EQ(ann.Send("PUT", body, std::string(300 << 10, 'x')).Code, 413);
    const std::string other = Make(ann, "AdsSource", Json::object()).Body["objectID"];
    EXPECT_EQ(ann.Send("PUT", Objects("AdsSource", other) + "/body", "\xff\xd8\xff").Code, 403);
    // A visitor with neither id nor token, to show that published pictures need no login.
    const Backend::Player nobody{ann.Address, "", ""};
    // The picture has been uploaded but not published, and so isn't found yet.
    EXPECT_EQ(nobody.Ask("GET", "/kii-heads/" + id).Code, 404);
    const std::string address = publish().Body["url"];
    // An ASSERT, since the next line cuts this prefix off to get the path.
    ASSERT_TRUE(address.starts_with(ann.Address)) << address;
    EXPECT_EQ(nobody.Ask("GET", address.substr(ann.Address.size())).Text, picture);
    // Also when the back end was reached at another address then, and whatever else stands there.
    const std::string place = "/kii-heads/" + id, secure = "https" + address.substr(address.find(':'));
    // Pairs of the address sent and the one stored. The host becomes that of the present back end,
    // http or https stays as sent, and whatever stands before the last /kii-heads/ is dropped,
    // even a thousand characters.
    for (const auto& [known, stored] : {std::pair(address, address),
                                        {"http://old.example" + place, address},
                                        {"https://old.example" + place, secure},
                                        {ann.Address + "/kii-heads/" + std::string(1000, 'x') + place, address}})
        EXPECT_EQ(ann.Ask("POST", "users/" + ann.Id, {{"HeadUrl", known}}).Body["HeadUrl"], stored);
}

// Of seven published pictures the five newest stay, so numbers 0 and 1 are gone and 2 to 6 can
// still be read. With the first record, which never got a picture, six records remain.
TEST_F(Records, APlayerKeepsHisNewestPictures) {
    const auto begin = [&] { return Make(ann, "HeadBucket", Json::object()).Body["objectID"].get<std::string>(); };
    begin();  // it has none yet, and takes nobody's place
    std::vector<std::string> pictures;
    for (int i = 0; i < 7; ++i) {
        // emplace_back returns the new element, so the id is kept for the checks and used in the
        // address at once.
        const std::string body = Objects("HeadBucket", pictures.emplace_back(begin())) + "/body";
        EXPECT_EQ(ann.Send("PUT", body, Picture(1)).Code, 200);
        EXPECT_EQ(ann.Ask("POST", body + "/publish", Json::object()).Code, 200);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));  // the newest are told by their time
    }
    for (int i = 0; i < 7; ++i) EXPECT_EQ(ann.Ask("GET", "/kii-heads/" + pictures[i]).Code, i < 2 ? 404 : 200) << i;
    EXPECT_EQ(ann.Find("HeadBucket", All()).size(), 6u);
}

TEST_F(Records, NoTextHoldsAZero) {
    const std::string own = "users/" + ann.Id;
    // A zero can hide as an escape in a value, as an escape after an escaped backslash in a key,
    // or as a real byte behind the document. The length of 12 is needed for the last, as the text
    // would otherwise end before its zero.
    for (const std::string& bad : {std::string(R"({"displayName": "A\u0000"})"), std::string(R"({"A\\\u0000": 1})"),
                                   std::string("{\"Gold\": 1}\0", 12)})
        EXPECT_EQ(ann.Send("POST", own, bad).Code, 400) << bad;
    EXPECT_EQ(ann.Ask("GET", own + "%00").Code, 400);
    EXPECT_EQ(ann.Send("POST", own, R"({"displayName": "\\u0000"})").Body["displayName"], "\\u0000");
}

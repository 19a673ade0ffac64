/*
 * Tests what opening a server::Database does to tables that another version left behind. The
 * counter named 'tables' records how far they have been brought; the tests delete or raise it,
 * sometimes after putting in old rows, and open the database again. The constructor does the
 * upgrade, so making an object is enough to run it. The results are read back through requests or
 * by counting rows.
 */
#include <fstream>

#include <gtest/gtest.h>

#include "server/Backend.h"
#include "server/PostgresConnection.h"

using namespace engine;

namespace {

// What the database says about how far its tables are.
void SetStep(const std::string& place, const std::string& sql) {
    // Opening the database here already checks the counter, so this works only while the counter
    // still has a value that this server accepts.
    server::Database(place).Write([&](server::Connection& connection) { connection.Run(sql); });
}

}  // namespace

TEST(Tables, AnOlderDatabaseKeepsWhatPlayersHave) {
    Backend backend;
    const Backend::Player ann = backend.Join('a'), bob = backend.Join('b');
    // As the first servers left it.
    server::Database(backend.Place()).Write([&](server::Connection& connection) {
        // Writes a row past all the rules for requests, in a bucket named after its type, such as
        // GameUserShareData.1. The id is 24 characters long as long as the type has one digit.
        const auto add = [&](int type, const std::string& section, const Json& keys) {
            const std::string id = std::string(23, '0') + std::to_string(type);
            connection.Run(
                "INSERT INTO records (bucket, section, place, id, owner, created, modified, data) "
                "VALUES ($1, $2, 0, $3, $4, 0, 0, $5)",
                {"GameUserShareData." + std::to_string(type), section, id, ann.Id, PrintJson(keys)});
        };
        const std::string text("C:\\u0000\\\0!", 11);  // they took any
        add(1, ann.Id + " " + bob.Id, {{"DataType", 1}, {"Value1", 6}, {"Value2", text}, {"Value4", bob.Id}});
        add(3, "", {{"DataType", 3}, {"Value1", "SUMMER26"}, {"Value2", "2026-12-22T10:00:00"}});
        // Without this counter the next opening takes the tables for old ones.
        connection.Run("DELETE FROM counters WHERE name = 'tables'");
    });
    // A temporary object: its constructor upgrades the tables, and nothing else is needed of it.
    server::Database{backend.Place()};
    const Json message = ann.Find("GameUserShareData", Equal("DataType", 1))[0];
    EXPECT_EQ(message["Value4"], bob.Id);
    EXPECT_EQ(message["Value2"], "C:\\u0000\\!");
    // The date differs from the stored one. With the same date the request would pass for a
    // repeated one and not show that the old use still bars the code.
    const Json code{{"DataType", 3}, {"Value1", "SUMMER26"}, {"Value2", "2026-12-23T10:00:00"}};
    EXPECT_EQ(ann.Ask("POST", "buckets/GameUserShareData/objects", code).Code, 409);
    bob.Write(6, ann);
    EXPECT_EQ(ann.BeFriends(bob).Code, 201);
    EXPECT_EQ(ann.Find("GameUserShareData", Equal("DataType", 1)).size(), 0u);
}

TEST(Tables, WhatPlayersCouldOnceFillIsPutRight) {
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    // Each call opens the database, and so upgrades it first if the counter is missing, then runs
    // the change and counts the bodies. An empty text only counts.
    const auto bodies = [&](const std::string& changes) {
        int64_t count = 0;
        server::Database(backend.Place()).Write([&](server::Connection& connection) {
            if (!changes.empty()) connection.Run(changes);
            count = connection.Number("SELECT COUNT(*) FROM bodies", {});
        });
        return count;
    };
    const auto make = [&](const std::string& bucket, const Json& keys) {
        return ann.Ask("POST", "buckets/" + bucket + "/objects", keys).Body["objectID"].get<std::string>();
    };
    make("StageCommentCount", {{"Stage", 3}, {"Count", 0}});
    for (int i = 0; i < 7; ++i) make("HeadBucket", Json::object());
    // Gives the seven records a body each. With the one below that belongs to no record there are
    // eight.
    bodies("INSERT INTO bodies SELECT id, 1, '' FROM records WHERE bucket = 'HeadBucket'");
    bodies("INSERT INTO bodies VALUES ('of no record', 1, '')");
    bodies(R"(UPDATE records SET data = '{"Stage": 3, "Count": 700}' WHERE bucket = 'StageCommentCount')");
    // The counter goes after this call has opened the database, so the count is still 8. The next
    // call finds it missing, upgrades, and counts 5: the newest pictures of the player, without
    // the stray body.
    EXPECT_EQ(bodies("DELETE FROM counters WHERE name = 'tables'"), 8);
    EXPECT_EQ(bodies(""), 5);
    EXPECT_EQ(ann.Find("HeadBucket", All()).size(), 5u);
    // The false 700 is replaced by the number of comments stored, and there are none.
    EXPECT_EQ(ann.Find("StageCommentCount", All())[0]["Count"], 0);
}

TEST(Tables, OnlyItsOwnerReadsTheFile) {
    const TemporaryFolder folder;
    const std::string file = folder.Path() / "backend.db";
    std::ofstream(file).close();  // as the first servers made it
    // Kept open during the loop, so that files it has made beside its own are checked as well.
    const server::Database database(file);
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path()))
        EXPECT_EQ(entry.status().permissions(), std::filesystem::perms(0600)) << entry.path();
}

// A thousand steps ahead is more than this server knows, so it must refuse to open the tables
// rather than work on them.
TEST(Tables, ANewerDatabaseIsLeftAlone) {
    Backend backend;
    SetStep(backend.Place(), "UPDATE counters SET value = value + 1000 WHERE name = 'tables'");
    EXPECT_THROW(server::Database{backend.Place()}, Error);
    // Back, for whoever shares it.
    const std::string back = "UPDATE counters SET value = value - 1000 WHERE name = 'tables'";
    // Goes round server::Database, whose constructor would throw here as well.
    if (backend.Place().starts_with("postgres")) server::PostgresConnection(backend.Place()).Run(back, {}, {});
}

#include <gtest/gtest.h>

#include "server/Backend.h"
#include "server/PostgresConnection.h"

using namespace engine;

namespace {

// What the database says about how far its tables are.
void SetStep(const std::string& place, const std::string& sql) {
    server::Database(place).Write([&](server::Connection& connection) { connection.Run(sql); });
}

}  // namespace

TEST(Tables, AnOlderDatabaseKeepsItsPlayers) {
    Backend backend;
    const Backend::Player ann = backend.Join('a');
    SetStep(backend.Place(), "DELETE FROM counters WHERE name = 'tables'");  // as the first servers left it
    server::Database database(backend.Place());
    database.Read([](server::Connection& connection) {
        EXPECT_EQ(connection.Number("SELECT COUNT(*) FROM users", {}), 1);
        EXPECT_GT(connection.Number("SELECT value FROM counters WHERE name = 'tables'", {}), 0);
    });
}

TEST(Tables, ANewerDatabaseIsLeftAlone) {
    Backend backend;
    SetStep(backend.Place(), "UPDATE counters SET value = value + 1000 WHERE name = 'tables'");
    EXPECT_THROW(server::Database{backend.Place()}, Error);
    // Back, for whoever shares it.
    const std::string back = "UPDATE counters SET value = value - 1000 WHERE name = 'tables'";
    if (backend.Place().starts_with("postgres")) server::PostgresConnection(backend.Place()).Run(back, {}, {});
}

#include "server/Tables.h"

#include <iterator>

#include "engine/base/Log.h"

namespace server {

namespace {

struct Table {
    const char* Sql;
    // Whether rows lie in the order of their key, so that what is read together lies together. A file has to be told.
    bool IsSorted = false;
};

// Needed before anything else: locks and the number of steps stand here.
constexpr Table Counters{"CREATE TABLE IF NOT EXISTS counters (name TEXT PRIMARY KEY, value BIGINT NOT NULL)", true};

// A record's group and rank are copied out of its text, so that an index answers what players ask for. The highest rank
// has the lowest place.
constexpr Table FirstTables[] = {
    {"CREATE TABLE IF NOT EXISTS users (id TEXT PRIMARY KEY, number BIGINT NOT NULL UNIQUE, login TEXT NOT NULL "
     "UNIQUE, "
     "password TEXT NOT NULL, seen BIGINT NOT NULL, data TEXT NOT NULL)"},
    {"CREATE TABLE IF NOT EXISTS tokens (hash TEXT PRIMARY KEY, owner TEXT NOT NULL, created BIGINT NOT NULL)", true},
    {"CREATE INDEX IF NOT EXISTS tokens_of_owner ON tokens (owner, created)"},
    {"CREATE TABLE IF NOT EXISTS records (bucket TEXT NOT NULL, section TEXT NOT NULL, place BIGINT NOT NULL, "
     "id TEXT NOT NULL UNIQUE, owner TEXT NOT NULL, created BIGINT NOT NULL, modified BIGINT NOT NULL, expires BIGINT, "
     "data TEXT NOT NULL, PRIMARY KEY (bucket, section, place, id))",
     true},
    {"CREATE INDEX IF NOT EXISTS records_of_owner ON records (owner, bucket, section, place)"},
    {"CREATE INDEX IF NOT EXISTS records_to_expire ON records (expires) WHERE expires IS NOT NULL"},
    {"CREATE TABLE IF NOT EXISTS bodies (id TEXT PRIMARY KEY, published BIGINT NOT NULL, data BYTEA NOT NULL)"},
};

// A file has to be told, too, that a bucket holds many records and an owner few. Else it reads whole buckets to find
// those of one player. The numbers are rows for each value of an index's first columns.
constexpr const char* Statistics[] = {
    "ANALYZE sqlite_schema",  // makes their table
    "DELETE FROM sqlite_stat1 WHERE tbl = 'records'",
    "INSERT INTO sqlite_stat1 VALUES ('records', 'records', '10000000 1000000 1000 10 1'), "
    "('records', 'records_of_owner', '10000000 20 5 2 1')",
    "ANALYZE sqlite_schema",  // reads it
};

void Make(Connection& connection, const Table& table, bool isFile) {
    connection.Run(std::string(table.Sql) + (isFile && table.IsSorted ? " WITHOUT ROWID" : ""));
}

// The tables may be there already, in a database from before the steps were counted.
void MakeFirstTables(Connection& connection, bool isFile) {
    for (const Table& table : FirstTables) Make(connection, table, isFile);
    if (isFile)
        for (const char* sql : Statistics) connection.Run(sql);
}

// Players' texts could hold U+0000, on which PostgreSQL refuses to read a JSON text. While it goes, a control character
// that no JSON text holds stands for escaped backslashes.
void RemoveZeros(Connection& connection, bool) {
    for (const std::string table : {"users", "records"})
        connection.Run("UPDATE " + table +
                           R"( SET data = replace(replace(replace(data, '\\', $1), '\u0000', ''), $1, '\\'))"
                           R"( WHERE data LIKE '%\u0000%' ESCAPE '!')",
                       {"\x01"});
}

// Used codes are found by their text, which became their group.
void GroupUsedCodes(Connection& connection, bool isFile) {
    RemoveZeros(connection, isFile);
    const std::string code = isFile ? "data ->> 'Value1'" : "data::json ->> 'Value1'";
    connection.Run("UPDATE records SET section = COALESCE(" + code + ", '') WHERE bucket = 'GameUserShareData.3'");
}

// Messages came to note who wrote them, and some kinds to lie apart. Of older ones nobody knows it, so they prove
// nothing.
void NoteWriters(Connection& connection, bool isFile) {
    RemoveZeros(connection, isFile);
    const std::string noted = isFile ? "json_patch(data, json_object('_writer', owner))"
                                     : "(data::jsonb || jsonb_build_object('_writer', owner))::text",
                      value = isFile ? "data ->> " : "data::json ->> ";
    connection.Run("UPDATE records SET data = " + noted + ", section = owner || ' ' || owner || ' ' || (" + value +
                   "'Value4') WHERE bucket = 'GameUserShareData.1'");
    for (const std::string type : {"1", "6"})
        connection.Run("UPDATE records SET bucket = bucket || '." + type +
                       "' WHERE bucket = 'GameUserShareData.1' AND CAST(" + value + "'Value1' AS TEXT) = '" + type +
                       "'");
}

// Players keep their newest pictures, and no picture stays without its record.
void RemoveOldPictures(Connection& connection, bool) {
    connection.Run(
        "DELETE FROM records WHERE id IN (SELECT id FROM (SELECT records.id AS id, ROW_NUMBER() OVER (PARTITION BY "
        "owner ORDER BY place, records.id) AS nth FROM records JOIN bodies ON bodies.id = records.id) AS pictures "
        "WHERE nth > 5)");
    connection.Run("DELETE FROM bodies WHERE NOT EXISTS (SELECT 1 FROM records WHERE records.id = bodies.id)");
}

// The numbers of comments were raised by whoever liked to.
void CountComments(Connection& connection, bool isFile) {
    const std::string count =
        "(SELECT COUNT(*) FROM records AS comments WHERE bucket = 'StageComment' AND section = CAST(-counts.place AS "
        "TEXT))";
    connection.Run("UPDATE records AS counts SET data = " +
                   (isFile ? "json_patch(data, json_object('Count', " + count + "))"
                           : "jsonb_set(data::jsonb, '{Count}', to_jsonb(" + count + "))::text") +
                   " WHERE bucket = 'StageCommentCount'");
}

// In their order. One that a server has run anywhere stays as it is; what changes after it is a step of its own.
constexpr void (*Steps[])(Connection& connection, bool isFile) = {
    MakeFirstTables, GroupUsedCodes, NoteWriters, RemoveZeros, RemoveOldPictures, CountComments,
};
constexpr int64_t LastStep = std::size(Steps);

}  // namespace

void Tables::BringUpToDate(Connection& connection, bool isFile) {
    Make(connection, Counters, isFile);
    connection.Hold("steps of the tables");  // another server may be about it, too
    const int64_t done = connection.Number("SELECT value FROM counters WHERE name = 'tables'", {});
    if (done == LastStep) return;
    if (done > LastStep)
        throw engine::Error("the database belongs to a newer server: its tables are at step " + std::to_string(done) +
                            ", this server knows " + std::to_string(LastStep));
    for (int64_t step = done; step < LastStep; ++step) Steps[step](connection, isFile);
    connection.Run("INSERT INTO counters VALUES ('tables', $1) ON CONFLICT (name) DO UPDATE SET value = excluded.value",
                   {LastStep});
    if (done > 0) engine::Log::Info("The database has been brought up to date");
}

}  // namespace server

#include "server/Database.h"

#include "server/PostgresConnection.h"
#include "server/SqliteConnection.h"

namespace server {

namespace {

struct Table {
    const char* Sql;
    // Whether rows lie in the order of their key, so that what is read together lies together. A file has to be told.
    bool IsSorted = false;
};

// A record's group and rank are copied out of its text, so that an index answers what players ask for. The highest rank
// has the lowest place.
constexpr Table Tables[] = {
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
    {"CREATE TABLE IF NOT EXISTS counters (name TEXT PRIMARY KEY, value BIGINT NOT NULL)", true},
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

// Until no conflict comes in between.
template <typename Work>
void Repeat(const Work& work) {
    constexpr int MostTries = 20;
    for (int attempt = 1;; ++attempt) {
        try {
            work();
            return;
        } catch (const Conflict&) {
            if (attempt == MostTries) throw;
        }
    }
}

}  // namespace

Database::Database(std::string place)
    : m_place(std::move(place)), m_isFile(!m_place.starts_with("postgresql:") && !m_place.starts_with("postgres:")) {
    Write([this](Connection& connection) {
        for (const Table& table : Tables)
            connection.Run(std::string(table.Sql) + (m_isFile && table.IsSorted ? " WITHOUT ROWID" : ""));
        if (m_isFile)
            for (const char* sql : Statistics) connection.Run(sql);
    });
}

Database::~Database() = default;

std::unique_ptr<Connection> Database::Open() const {
    if (m_isFile) return std::make_unique<SqliteConnection>(m_place);
    return std::make_unique<PostgresConnection>(m_place);
}

std::unique_ptr<Connection> Database::Take() {
    {
        std::lock_guard lock(m_poolMutex);
        if (!m_pool.empty()) {
            std::unique_ptr<Connection> connection = std::move(m_pool.back());
            m_pool.pop_back();
            return connection;
        }
    }
    return Open();
}

void Database::GiveBack(std::unique_ptr<Connection> connection) {
    if (!connection->Works()) return;
    std::lock_guard lock(m_poolMutex);
    m_pool.push_back(std::move(connection));
}

// A connection for the work, and back.
void Database::Lend(const Work& work) {
    std::unique_ptr<Connection> connection = Take();
    try {
        work(*connection);
    } catch (...) {
        GiveBack(std::move(connection));
        throw;
    }
    GiveBack(std::move(connection));
}

void Database::Read(const Work& work) {
    Repeat([&] { Lend(work); });
}

void Database::Write(const Work& work) {
    const auto run = [&](Connection& connection) { RunTransaction(connection, work); };
    if (!m_isFile) return Repeat([&] { Lend(run); });
    std::lock_guard lock(m_writing);
    if (!m_writer) {
        m_writer = Open();
        m_writer->Run("PRAGMA cache_size = -65536");  // KB
    }
    run(*m_writer);
}

void Database::RunTransaction(Connection& connection, const Work& work) const {
    connection.Run(m_isFile ? "BEGIN IMMEDIATE" : "BEGIN");
    try {
        work(connection);
        connection.Run("COMMIT");
    } catch (...) {
        engine::Guard("database", [&] {
            if (connection.Works()) connection.Run("ROLLBACK");
        });
        throw;
    }
}

}  // namespace server

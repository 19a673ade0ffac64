/*
 * Lends connections to pieces of work and, except for writes to a file, runs the work again after
 * a Conflict. Reads, and writes to PostgreSQL, take a connection from a shared pool, or open one
 * where it is empty, and give it back afterwards. Writes to a file go one at a time through a
 * connection kept for them. The constructor already writes, to bring the tables up to date.
 */
#include "server/Database.h"

#include "engine/services/Files.h"
#include "server/PostgresConnection.h"
#include "server/SqliteConnection.h"
#include "server/Tables.h"

namespace server {

namespace {

// Until no conflict comes in between.
template <typename Work>
void Repeat(const Work& work) {
    constexpr int MostTries = 20;
    // Conflicts on tries 1 to 19 lead to another run at once; the one on try 20 goes to the
    // caller. Other exceptions pass through on any try.
    for (int attempt = 1;; ++attempt) {
        try {
            work();
            return;
        } catch (const Conflict&) {
            if (attempt == MostTries) throw;
        }
    }
}

// No other user of the machine may read the file, nor those that lie beside it while it is open.
void KeepPrivate(const std::string& file) {
    // SQLite takes an empty file for a new database, so the file can get its narrow rights before
    // SQLite first opens it.
    if (!engine::Files::Exists(file)) engine::Files::Write(file, "", engine::Files::Access::OwnerOnly);
    for (const char* part : {"", "-wal", "-shm"})
        if (engine::Files::Exists(file + part))
            std::filesystem::permissions(file + part,
                                         std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

}  // namespace

Database::Database(std::string place)
    : m_place(std::move(place)), m_isFile(!m_place.starts_with("postgresql:") && !m_place.starts_with("postgres:")) {
    if (m_isFile) KeepPrivate(m_place);
    Write([this](Connection& connection) { Tables::BringUpToDate(connection, m_isFile); });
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
    // Outside the lock, so that a slow connect doesn't keep others from the pool.
    return Open();
}

void Database::GiveBack(std::unique_ptr<Connection> connection) {
    std::lock_guard lock(m_poolMutex);
    // Where one has lost its machine, the others have, too, and nobody should wait for them to find out.
    if (!connection->Works()) return m_pool.clear();
    m_pool.push_back(std::move(connection));
}

// A connection for the work, and back.
void Database::Lend(const Work& work) {
    std::unique_ptr<Connection> connection = Take();
    try {
        work(*connection);
    } catch (...) {
        // After a failure it goes back, too: GiveBack drops it if it is broken, and the next try
        // can take another.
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
    // Writers of this process queue here instead of meeting at SQLite's lock. A Conflict isn't
    // repeated on this path.
    std::lock_guard lock(m_writing);
    if (!m_writer) {
        m_writer = Open();
        m_writer->Run("PRAGMA cache_size = -65536");  // KB
    }
    run(*m_writer);
}

void Database::Settle() {
    // PASSIVE copies what it can without waiting for readers or writers, so m_writing isn't taken.
    if (m_isFile) Lend([](Connection& connection) { connection.Run("PRAGMA wal_checkpoint(PASSIVE)"); });
}

void Database::RunTransaction(Connection& connection, const Work& work) const {
    // IMMEDIATE takes SQLite's write lock at the start; otherwise work that reads first could fail
    // when it comes to its first change.
    connection.Run(m_isFile ? "BEGIN IMMEDIATE" : "BEGIN");
    try {
        work(connection);
        connection.Run("COMMIT");
    } catch (...) {
        // A failed COMMIT ends up here as well. What is thrown on is the first exception, which
        // Repeat needs to recognize a Conflict.
        engine::Guard("database", [&] {
            if (connection.Works()) connection.Run("ROLLBACK");
        });
        throw;
    }
}

}  // namespace server

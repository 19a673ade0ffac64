// A connection to an SQLite file.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/services/Sqlite.h"
#include "server/Connection.h"

namespace server {

class SqliteConnection : public Connection {
public:
    explicit SqliteConnection(const std::string& file);

    int64_t Run(const std::string& sql, const Parameters& parameters, const Reader& read) override;
    // A transaction that writes is alone in the file.
    void Hold(const std::string&) override {}
    bool Works() const override { return true; }

private:
    sqlite3_stmt* StatementFor(const std::string& sql);

    engine::Sqlite::Database m_database;
    std::unordered_map<std::string, engine::Sqlite::Statement> m_statements;  // ready to run again
};

}  // namespace server

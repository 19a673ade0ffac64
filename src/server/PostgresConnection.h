// A connection to PostgreSQL, or to a database that speaks its protocol.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include <postgresql/libpq-fe.h>

#include "server/Connection.h"

namespace server {

class PostgresConnection : public Connection {
public:
    explicit PostgresConnection(const std::string& place);

    int64_t Run(const std::string& sql, const Parameters& parameters, const Reader& read) override;
    void Hold(const std::string& name) override;
    bool Works() const override;

private:
    using Result = std::unique_ptr<PGresult, decltype(&PQclear)>;

    // The statement's name; the first use prepares it.
    const std::string& NameOf(const std::string& sql);
    Result Execute(const std::string& sql, const Parameters& parameters);
    // Throws unless the database did what it was asked.
    Result Checked(PGresult* answer) const;

    std::unique_ptr<PGconn, decltype(&PQfinish)> m_connection;
    std::unordered_map<std::string, std::string> m_names;
};

}  // namespace server

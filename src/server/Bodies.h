// The files that records carry: players' pictures. A published one is open to everybody who knows its address.
#pragma once

#include <optional>
#include <string>

#include "server/Caller.h"
#include "server/Connection.h"

namespace server {

// Of records whose owner has been checked, inside a transaction.
class Bodies {
public:
    explicit Bodies(Connection& connection) : m_connection(connection) {}

    // Gives a record of the player's its file. His newest pictures stay; the others go with their records.
    void Store(const std::string& player, const std::string& record, const std::string& bytes);
    void Remove(const std::string& record);
    std::optional<std::string> Load(const std::string& record);

    // Refuses what is no picture, and one that others would read for long. Published ones are found by the record's id.
    void Publish(const std::string& record);
    std::optional<std::string> LoadPublished(const std::string& record);

private:
    Connection& m_connection;
};

}  // namespace server

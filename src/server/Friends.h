// Friendships, which are a record on either side, and the end of an account.
#pragma once

#include "engine/services/Json.h"
#include "server/Caller.h"
#include "server/Connection.h"

namespace server {

// All inside a transaction.
class Friends {
public:
    Friends(Connection& connection, const Caller& caller) : m_connection(connection), m_caller(caller) {}

    // The caller's records of these friends, with what the friends have reached by now.
    engine::Json Sync(const engine::Json& ids);
    // Ends the friendship on both sides.
    void Remove(const std::string& player);
    // Removes the caller's account with all it owns, and him from the friends of others.
    void RemoveAccount();

private:
    Connection& m_connection;
    const Caller& m_caller;
};

}  // namespace server

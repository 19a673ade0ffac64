// Friendships, which are a record on either side and there for both or for neither, and the end of an account.
#pragma once

#include "engine/services/Json.h"
#include "server/Caller.h"
#include "server/Database.h"
#include "server/RecordTable.h"

namespace server {

// All inside a transaction, but for Sync and RemovePlayer.
class Friends {
public:
    Friends(Connection& connection, const Caller& caller)
        : m_connection(connection), m_table(connection), m_caller(caller) {}

    // Makes the caller and this player friends, if both want it and have room. Answers the caller's record of him.
    Record Make(const std::string& player);
    // Ends the friendship on both sides.
    void Remove(const std::string& player);
    // Removes the caller's account with all it owns, and him from the friends of others.
    void RemoveAccount();

    // For the operator: does the same for the player with this number, and removes what he has sent to others. False
    // where there is none.
    static bool RemovePlayer(Database& database, int64_t number);

    // The caller's records of these friends, with what the friends have reached by now.
    static engine::Json Sync(Database& database, const engine::Json& ids, const Caller& caller);

    static bool Lists(RecordTable& table, const std::string& owner, const std::string& player);
    // Whether there is no room for another one.
    static bool IsFull(RecordTable& table, const std::string& player);

private:
    void HoldBoth(const std::string& player);
    std::optional<Record> Find(const std::string& owner, const std::string& player);
    Record Add(const std::string& owner, const std::string& player);

    Connection& m_connection;
    RecordTable m_table;
    const Caller& m_caller;
};

}  // namespace server

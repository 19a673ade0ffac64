// The rooms of the daily challenge. A player belongs to one, and competes with those who play in it that day.
#pragma once

#include <cstdint>
#include <optional>

#include "server/Database.h"
#include "server/RecordTable.h"

namespace server {

// All inside a transaction, but for List.
class ChallengeRooms {
public:
    ChallengeRooms(Connection& connection, const Caller& caller)
        : m_table(connection), m_connection(connection), m_caller(caller) {}

    // The caller's room, and those that have places left. Where the operator has closed too many, another opens.
    static engine::Json List(Database& database, const Caller& caller);
    // Sees to it that a player finds a room with places.
    void OpenEnough();

    // Answers what changes in the caller's record; none where there is no such room, or it is full.
    std::optional<engine::Json> Join(int64_t room);
    void Leave();

    // The room shows its best three players of the day.
    void Refresh(int64_t room);

private:
    std::optional<Record> Find(int64_t room);
    // The emptiest rooms that are open and have so many places.
    std::vector<Record> WithPlaces(int64_t least);
    // Takes a place, or gives it back.
    void ChangePlaces(Record& room, int taken);
    engine::Json Shown(const Record& room) const;
    engine::Json ShownWithOwn(const std::vector<Record>& open);
    void LeaveRoom(int64_t room);

    RecordTable m_table;
    Connection& m_connection;
    const Caller& m_caller;
};

}  // namespace server

// What players send each other: records that lie with the recipient, note who wrote them, and go when he has read them.
#pragma once

#include <optional>
#include <string>

#include "server/Caller.h"
#include "server/KiiMsgType.h"
#include "server/RecordTable.h"

namespace server {

// All inside a transaction.
class Inbox {
public:
    Inbox(Connection& connection, const Caller& caller) : m_table(connection), m_caller(caller) {}

    // Refuses a message of the caller's that he may not send to its owner. An answer takes the message that it answers
    // out of the caller's inbox: `answered` is its id, or empty for any that fits.
    void CheckSent(const Record& message, const std::string& answered);

    // A wish that the caller makes once more takes the place of the first one, whose answer was lost.
    void TakePlaceOfFirst(Record& message);

    // Whether this player himself has asked the caller to be his friend.
    bool HasRequestOf(const std::string& player);
    // Between the caller and this player, on both sides.
    void RemoveRequests(const std::string& player);

    // A message that one device has taken off the inbox is nobody else's. Where the answer got lost, the same device
    // may take it again.
    void NoteTaken(const std::string& id);
    bool HasTaken(const std::string& id);

private:
    void TakeAnswered(const Record& answer, KiiMsgType type, const std::string& id);

    RecordTable m_table;
    const Caller& m_caller;
};

}  // namespace server

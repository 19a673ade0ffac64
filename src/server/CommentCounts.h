// How many comments each stage has. Games ask for the numbers of all stages at once, so each stands in a record of its
// own, which is nobody's.
#pragma once

#include <string>

#include "server/RecordTable.h"

namespace server {

// All inside a transaction.
class CommentCounts {
public:
    CommentCounts(Connection& connection, const Caller& caller)
        : m_connection(connection), m_table(connection), m_caller(caller) {}

    // Sets what a stage's new record begins with.
    void Begin(Record& count);
    // So many comments of a stage have come; fewer than none where they go. Until a game asks, a stage has no record.
    void Add(int64_t stage, int comments);
    // All comments of a player are about to go.
    void RemoveOf(const std::string& player);

private:
    Connection& m_connection;
    RecordTable m_table;
    const Caller& m_caller;
};

}  // namespace server

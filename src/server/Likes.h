// Who has liked what, so that nobody does it twice.
#pragma once

#include "server/RecordTable.h"

namespace server {

class Likes {
public:
    // Inside a transaction.
    Likes(RecordTable& table, const Caller& caller) : m_table(table), m_caller(caller) {}

    // Notes that the caller likes the record. False where that was all he may.
    bool Note(const Bucket& bucket, const Record& record);

private:
    RecordTable& m_table;
    const Caller& m_caller;
};

}  // namespace server

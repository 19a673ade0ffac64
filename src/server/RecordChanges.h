// What players write: who may make, change and delete which record, and what the back end makes of it.
#pragma once

#include <optional>
#include <string>

#include "engine/services/Json.h"
#include "server/Bucket.h"
#include "server/Caller.h"
#include "server/RecordTable.h"

namespace server {

class RecordChanges {
public:
    // Inside a transaction.
    RecordChanges(Connection& connection, const Caller& caller)
        : m_connection(connection), m_table(connection), m_caller(caller) {}

    // Each answers what the game is told. What isn't allowed is refused.
    engine::Json Read(const std::string& bucket, const std::string& id);
    engine::Json Create(const std::string& bucket, const engine::Json& keys);
    // The same for a result that gets no place on its full board, and so changes nothing; none for any other record.
    // Most results are such, and needn't wait for those who write.
    std::optional<engine::Json> TellUnplaced(const std::string& bucket, const engine::Json& keys);
    engine::Json Change(const std::string& bucket, const std::string& id, const engine::Json& keys);
    void Delete(const std::string& bucket, const std::string& id);

    // Refuses unless it is a record of the caller's for a picture.
    void CheckPicture(const std::string& bucket, const std::string& id);

private:
    struct Found {
        const Bucket* Kind;
        Record Stored;
    };
    Found Find(const std::string& bucket, const std::string& id);

    engine::Json MakeFriends(const Bucket& bucket, const engine::Json& keys);

    // Makes a new record of what was sent.
    void Fill(const Bucket& bucket, Record& record, const engine::Json& keys) const;
    // Takes what was sent over into the record; null takes a key away.
    void Apply(const Bucket& bucket, Record& record, const engine::Json& keys) const;
    void Raise(const Bucket& bucket, Record& record, const engine::Json& keys);
    // A player's best result stays. A worse one only brings what else has changed.
    static void KeepBest(const Bucket& bucket, Record& record, const Record& before);
    static void CheckWhole(const Bucket& bucket, const Record& record);
    void CheckStranger(const Bucket& bucket, const Record& record, const engine::Json& keys);
    void CheckSpace(const std::string& bucket);

    // What the rules count must not change meanwhile, at whichever server.
    void Hold(const Bucket& bucket, const Record& record);
    // Where a group has one record of each player, or of each rank, the new one takes the place of the old one.
    void TakeSinglePlace(const Bucket& bucket, Record& record);
    void Store(const Bucket& bucket, Record& record);

    Connection& m_connection;
    RecordTable m_table;
    const Caller& m_caller;
};

}  // namespace server

// The records of all buckets as they are stored. Who may do what is not asked here.
#pragma once

#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/Json.h"
#include "server/Bucket.h"
#include "server/Caller.h"
#include "server/Connection.h"

namespace server {

struct Record {
    std::string Id = {};
    std::string Owner = {};
    int64_t Created = 0, Modified = 0;  // milliseconds since 1970
    engine::Json Keys = engine::Json::object();
    std::string Day = {};  // of a daily bucket
    size_t Bytes = 0;      // of the keys, as they are stored

    // As the caller gets it, whole or one of its values.
    engine::Json ToJson(const Bucket& bucket, const Caller& caller) const;
    engine::Json Shown(const Key& key, const engine::Json& value, const Caller& caller) const;
};

// Records of one bucket that an index finds, the highest first.
struct Selection {
    std::vector<const Bucket*> Buckets;
    std::optional<std::string> Section = {};
    std::optional<std::string> Owner = {};
    int64_t LeastRank = std::numeric_limits<int64_t>::min();
    int64_t MostRank = std::numeric_limits<int64_t>::max();
    bool LowestFirst = false;
    int64_t Limit = 1000;
    int64_t Offset = 0;
};

class RecordTable {
public:
    explicit RecordTable(Connection& connection) : m_connection(connection) {}

    // With its kind, if that is one of these.
    std::optional<std::pair<const Bucket*, Record>> Find(const std::vector<const Bucket*>& buckets,
                                                         const std::string& id);
    // Until the reader answers false.
    void Select(const Selection& selection, const std::function<bool(const Bucket& bucket, Record record)>& read);
    std::vector<Record> Select(const Selection& selection);
    int64_t Count(const Selection& selection);

    // A record without an id is new and gets one. Its group keeps the highest alone, which it may not be.
    void Store(const Bucket& bucket, Record& record, const Caller& caller);
    // Answers whether it was there.
    bool Delete(const std::string& id);
    // Those of an owner; of one section, where one is given.
    void DeleteOf(const Bucket& bucket, const std::string& owner, const std::string& section);

    // What stands together with this record.
    static std::string SectionOf(const Bucket& bucket, const Record& record);
    static int64_t RankOf(const Bucket& bucket, const Record& record);

private:
    void Prune(const Bucket& bucket, const Selection& selection, int keeps);

    Connection& m_connection;
};

}  // namespace server

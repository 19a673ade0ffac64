// What a player looks for in a bucket: the conditions, the order and the page that the game sends.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/Json.h"
#include "server/Bucket.h"
#include "server/Caller.h"
#include "server/RecordTable.h"

namespace server {

class Query {
public:
    // Reads the game's query of the bucket. Refuses one that no index answers, and what a query can't say.
    Query(const std::string& bucket, const engine::Json& document, const Caller& caller);

    // A JSON object with the records, or with their number where that is asked for. A long answer ends with the key of
    // its next page.
    engine::Json Run(Connection& connection) const;

private:
    struct Condition {
        std::string Field;
        std::optional<engine::Json> Equal;
        std::optional<int64_t> Least, Most;
    };

    void Read(const engine::Json& clause);
    void ReadRange(const engine::Json& clause);
    void ReadPage(const engine::Json& document);
    void ReadOrder(const engine::Json& query);
    // Turns what an index can answer into the selection; the other conditions stay.
    void Plan(const std::string& day);
    void PlanKinds();
    void PlanSection(const std::string& day);
    void PlanRank();
    std::optional<std::string> TakeEqual(std::string_view field);
    int64_t Count(Connection& connection) const;
    // Those that fit, until the reader answers false.
    void Select(Connection& connection, int64_t limit,
                const std::function<bool(const Bucket& bucket, const Record& record)>& read) const;
    bool Fits(const Bucket& bucket, const Record& record) const;

    const Caller& m_caller;
    std::vector<Condition> m_conditions;
    Selection m_selection;
    bool m_counts = false;
};

}  // namespace server

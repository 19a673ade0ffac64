// Which records a query finds: one condition, or several of them joined.
//
//     CloudQuery query(CloudClause::And({CloudClause::Equals("Level", 7), CloudClause::Equals("Tag", "Stage")}));
#pragma once

#include <string>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/services/Json.h"

class CloudClause {
public:
    // No condition: it finds every record.
    CloudClause() = default;

    // Values are truth values, numbers and texts. An empty list of values or clauses throws.
    static CloudClause Equals(const std::string& key, const engine::Json& value);
    static CloudClause Equals(const std::string& key, engine::DateTime value);
    static CloudClause NotEquals(const std::string& key, const engine::Json& value);
    static CloudClause GreaterThan(const std::string& key, const engine::Json& value);
    static CloudClause GreaterThanOrEqual(const std::string& key, const engine::Json& value);
    static CloudClause LessThan(const std::string& key, const engine::Json& value);
    static CloudClause LessThanOrEqual(const std::string& key, const engine::Json& value);
    static CloudClause InWithIntValue(const std::string& key, const std::vector<int>& values);
    static CloudClause InWithLongValue(const std::string& key, const std::vector<int64_t>& values);
    static CloudClause InWithDoubleValue(const std::string& key, const std::vector<double>& values);
    static CloudClause InWithStringValue(const std::string& key, const std::vector<std::string>& values);
    static CloudClause StartsWith(const std::string& key, const std::string& prefix);
    // One clause alone stays itself.
    static CloudClause And(const std::vector<CloudClause>& clauses);
    static CloudClause Or(const std::vector<CloudClause>& clauses);

    bool IsEmpty() const { return mJson.is_null(); }
    const engine::Json& ToJson() const { return mJson; }

    // Throw for a value that no condition can hold; the second also for a truth value.
    static void CheckInstance1(const engine::Json& value);
    static void CheckInstance2(const engine::Json& value);

private:
    explicit CloudClause(engine::Json json) : mJson(std::move(json)) {}

    static CloudClause In(const std::string& key, const engine::Json& values);
    static CloudClause Join(const char* type, const std::vector<CloudClause>& clauses);

    engine::Json mJson;
};

/*
 * Builds the conditions of a query as JSON and does not evaluate them. Clauses nest: NotEquals
 * wraps the clause that Equals makes, and And and Or put theirs into a list through Join. A clause
 * made without a condition holds null, which counts as empty.
 */
#include "cloud/CloudClause.h"

#include "engine/base/Errors.h"

using engine::Json;

void CloudClause::CheckInstance1(const Json& value) {
    if (value.is_null()) throw engine::Error("value is null");
    // Structured values are objects and arrays; the message names which of them it was.
    if (value.is_structured()) throw engine::Error(std::string("Unsupported type: ") + value.type_name());
}

void CloudClause::CheckInstance2(const Json& value) {
    CheckInstance1(value);
    if (value.is_boolean()) throw engine::Error("Unsupported type: boolean");
}

CloudClause CloudClause::Equals(const std::string& key, const Json& value) {
    return CloudClause(Json{{"type", "eq"}, {"field", key}, {"value", value}});
}

CloudClause CloudClause::Equals(const std::string& key, engine::DateTime value) {
    // The time is sent as text, and "Z" is the mark of ISO 8601 for UTC.
    return Equals(key, value.ToIso() + "Z");
}

CloudClause CloudClause::NotEquals(const std::string& key, const Json& value) {
    CheckInstance1(value);
    // NotEquals("Level", 7) becomes a "not" around the "eq" clause for Level and 7.
    return CloudClause(Json{{"type", "not"}, {"clause", Equals(key, value).ToJson()}});
}

CloudClause CloudClause::GreaterThan(const std::string& key, const Json& value) {
    // A range has one limit here and is open at the other end. With 7 as the limit, this one
    // leaves out 7 itself, while GreaterThanOrEqual finds it too.
    return CloudClause(Json{{"type", "range"}, {"field", key}, {"lowerLimit", value}, {"lowerIncluded", false}});
}
CloudClause CloudClause::GreaterThanOrEqual(const std::string& key, const Json& value) {
    return CloudClause(Json{{"type", "range"}, {"field", key}, {"lowerLimit", value}, {"lowerIncluded", true}});
}
CloudClause CloudClause::LessThan(const std::string& key, const Json& value) {
    return CloudClause(Json{{"type", "range"}, {"field", key}, {"upperLimit", value}, {"upperIncluded", false}});
}
CloudClause CloudClause::LessThanOrEqual(const std::string& key, const Json& value) {
    return CloudClause(Json{{"type", "range"}, {"field", key}, {"upperLimit", value}, {"upperIncluded", true}});
}

CloudClause CloudClause::In(const std::string& key, const Json& values) {
    // The lists of the functions below arrive as JSON arrays, so an empty vector ends here.
    if (values.empty()) throw engine::Error("value is null");
    return CloudClause(Json{{"type", "in"}, {"field", key}, {"values", values}});
}
CloudClause CloudClause::InWithIntValue(const std::string& key, const std::vector<int>& values) {
    return In(key, values);
}
CloudClause CloudClause::InWithLongValue(const std::string& key, const std::vector<int64_t>& values) {
    return In(key, values);
}
CloudClause CloudClause::InWithDoubleValue(const std::string& key, const std::vector<double>& values) {
    return In(key, values);
}
CloudClause CloudClause::InWithStringValue(const std::string& key, const std::vector<std::string>& values) {
    return In(key, values);
}

CloudClause CloudClause::StartsWith(const std::string& key, const std::string& prefix) {
    return CloudClause(Json{{"type", "prefix"}, {"field", key}, {"prefix", prefix}});
}

CloudClause CloudClause::Join(const char* type, const std::vector<CloudClause>& clauses) {
    if (clauses.empty()) throw engine::Error("No clause found");
    // Returned before the test for empty clauses: a single empty clause comes back as it is, while
    // one beside others throws.
    if (clauses.size() == 1) return clauses[0];
    Json joined = Json::array();
    for (const CloudClause& clause : clauses) {
        if (clause.IsEmpty()) throw engine::Error("Invalid arugment.: clause is null");
        joined.push_back(clause.ToJson());
    }
    return CloudClause(Json{{"type", type}, {"clauses", std::move(joined)}});
}
CloudClause CloudClause::And(const std::vector<CloudClause>& clauses) {
    return Join("and", clauses);
}
CloudClause CloudClause::Or(const std::vector<CloudClause>& clauses) {
    return Join("or", clauses);
}

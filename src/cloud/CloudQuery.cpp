#include "cloud/CloudQuery.h"

#include "engine/base/Errors.h"

CloudQuery::CloudQuery(const CloudClause& clause)
    : mJson{{"clause", clause.IsEmpty() ? engine::Json{{"type", "all"}} : clause.ToJson()}} {}

void CloudQuery::Sort(const std::string& key, bool descending) {
    if (key.empty()) throw engine::Error("Empty key is not acceptable.");
    if (mJson.contains("orderBy")) throw engine::Error("Invalid arugment.");
    mJson["orderBy"] = key;
    mJson["descending"] = descending;
}

void CloudQuery::SetLimit(int limit) {
    if (limit < 1) throw engine::Error("Expects value higher than 0 for limit");
    mLimit = limit;
}

engine::Json CloudQuery::toJson() const {
    engine::Json query{{"bucketQuery", mJson}};
    if (NextPaginationKey) query["paginationKey"] = *NextPaginationKey;
    if (mLimit > 0) query["bestEffortLimit"] = mLimit;
    return query;
}

// What is asked of a bucket: which records, in which order, how many, and from where on.
#pragma once

#include <optional>
#include <string>

#include "cloud/CloudClause.h"
#include "engine/services/Json.h"

class CloudQuery {
public:
    // Without a clause, all records.
    explicit CloudQuery(const CloudClause& clause = {});

    // A second order throws.
    void SortByAsc(const std::string& key) { Sort(key, false); }
    void SortByDesc(const std::string& key) { Sort(key, true); }
    // At least 1.
    void SetLimit(int limit);
    // The size of a page, "/", and how many records come before it.
    std::optional<std::string> NextPaginationKey;

    engine::Json toJson() const;
    std::string ToString() const { return engine::PrintJson(toJson()); }

private:
    void Sort(const std::string& key, bool descending);

    engine::Json mJson;
    int mLimit = 0;  // 0: none
};

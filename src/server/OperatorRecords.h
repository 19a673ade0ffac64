// What the operator tells all games: a folder for each bucket, a file for each record. They are read once, at the
// start.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/Json.h"

namespace server {

class OperatorRecords {
public:
    // Throws where the folder is missing, isn't one of such buckets, or a file is no record.
    explicit OperatorRecords(const std::filesystem::path& folder);

    // The buckets that belong to the operator, with or without records.
    static bool Has(const std::string& bucket);
    engine::Json All(const std::string& bucket) const;
    // A record's body, packed as games unpack it; none where there is no such record or it has none.
    std::optional<std::string> Body(const std::string& bucket, const std::string& id) const;

private:
    struct Entry {
        engine::Json Record;
        std::optional<std::string> Body;
    };
    static Entry Read(const std::filesystem::path& file);

    std::map<std::string, std::vector<Entry>> m_buckets;
};

}  // namespace server

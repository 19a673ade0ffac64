#include "server/OperatorRecords.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "engine/base/Errors.h"
#include "engine/services/Codec.h"
#include "engine/services/Files.h"

namespace server {

namespace {

constexpr size_t IdLength = 24;

std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> entries;
    if (std::filesystem::is_directory(folder))
        for (const auto& entry : std::filesystem::directory_iterator(folder)) entries.push_back(entry.path());
    std::ranges::sort(entries);
    return entries;
}

engine::DateTime TimeOf(const std::filesystem::path& file) {
    const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file)).time_since_epoch();
    return engine::DateTime::FromUnixSeconds(std::chrono::duration_cast<std::chrono::seconds>(time).count());
}

// The texts of a configuration are files of their own, in a folder beside the record.
engine::Json ConfigFiles(const std::filesystem::path& folder, const engine::Json& version) {
    engine::Json files = engine::Json::array();
    for (const std::filesystem::path& file : EntriesOf(folder))
        files.push_back({{"ConfigVersion", version},
                         {"FileName", file.stem().string()},
                         {"Content", engine::Files::ReadExisting(file)},
                         {"CreateTime", engine::JsonValue(TimeOf(file))}});
    return files;
}

}  // namespace

OperatorRecords::OperatorRecords(const std::filesystem::path& folder) {
    for (const std::filesystem::path& bucket : EntriesOf(folder))
        for (const std::filesystem::path& file : EntriesOf(bucket))
            if (file.extension() == ".json") m_buckets[bucket.filename().string()].push_back(Read(file));
}

OperatorRecords::Entry OperatorRecords::Read(const std::filesystem::path& file) {
    engine::Json record;
    try {
        record = engine::Json::parse(engine::Files::ReadExisting(file), nullptr, true, /*ignore_comments=*/true);
    } catch (const engine::Json::exception& exception) {
        throw engine::Error(file.string() + ": " + exception.what());
    }
    if (!record.is_object()) throw engine::Error(file.string() + ": a record is a JSON object");
    engine::Json body = record.value("Body", engine::Json());
    record.erase("Body");
    record["_id"] = engine::Codec::Sha256(file.stem().string()).substr(0, IdLength);

    const std::filesystem::path texts = std::filesystem::path(file).replace_extension();
    if (std::filesystem::is_directory(texts))
        body["ConfigFiles"] = ConfigFiles(texts, record.value("ConfigVersion", engine::Json(0)));
    if (body.is_null()) return {std::move(record), std::nullopt};
    return {std::move(record), engine::Codec::ToBase64(engine::Codec::Gzip(engine::PrintJson(body)))};
}

bool OperatorRecords::Has(const std::string& bucket) {
    constexpr std::array<std::string_view, 4> Buckets{"GameInfoBucket", "NewGameVersionConfigs", "NewGiftBags",
                                                      "FileServerBucket"};
    return std::ranges::find(Buckets, bucket) != Buckets.end();
}

engine::Json OperatorRecords::All(const std::string& bucket) const {
    engine::Json records = engine::Json::array();
    if (const auto found = m_buckets.find(bucket); found != m_buckets.end())
        for (const Entry& entry : found->second) records.push_back(entry.Record);
    return records;
}

std::optional<std::string> OperatorRecords::Body(const std::string& bucket, const std::string& id) const {
    if (const auto found = m_buckets.find(bucket); found != m_buckets.end())
        for (const Entry& entry : found->second)
            if (entry.Record["_id"] == id) return entry.Body;
    return std::nullopt;
}

}  // namespace server

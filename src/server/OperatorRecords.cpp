/*
 * Loads the operator's records into memory and hands them out by bucket. The constructor goes
 * through the folders, and Read splits each file into the record that All lists and the packed
 * body that Body returns for its id. Nothing is read from disk afterwards, so changed files count
 * from the next start.
 */
#include "server/OperatorRecords.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "server/Ids.h"
#include "server/JsonFiles.h"

namespace server {

namespace {

engine::DateTime TimeOf(const std::filesystem::path& file) {
    // The file clock may count from another epoch than 1970, so the time is converted to the
    // system clock first.
    const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file)).time_since_epoch();
    return engine::DateTime::FromUnixSeconds(std::chrono::duration_cast<std::chrono::seconds>(time).count());
}

// The texts of a configuration are files of their own, in a folder beside the record.
engine::Json ConfigFiles(const std::filesystem::path& folder, const engine::Json& version) {
    engine::Json files = engine::Json::array();
    // Each file becomes one entry named without its extension. Its creation time is that of the
    // last change, so saving a file again alters it.
    for (const std::filesystem::path& file : JsonFiles::EntriesOf(folder))
        files.push_back({{"ConfigVersion", version},
                         {"FileName", file.stem().string()},
                         {"Content", engine::Files::ReadExisting(file)},
                         {"CreateTime", engine::JsonValue(TimeOf(file))}});
    return files;
}

}  // namespace

OperatorRecords::OperatorRecords(const std::filesystem::path& folder) {
    for (const std::filesystem::path& bucket : JsonFiles::EntriesOf(folder)) {
        const std::string name = bucket.filename().string();
        // Loose files and hidden folders are passed over, but a visible folder with an unknown
        // name stops the start, so that a misspelt bucket is noticed.
        if (!std::filesystem::is_directory(bucket) || name.starts_with('.')) continue;
        if (!Has(name)) throw engine::Error("not a bucket of the operator's: " + bucket.string());
        for (const std::filesystem::path& file : JsonFiles::In(bucket)) m_buckets[name].push_back(Read(file));
    }
}

OperatorRecords::Entry OperatorRecords::Read(const std::filesystem::path& file) {
    engine::Json record = JsonFiles::Read(file);
    engine::Json body = record.value("Body", engine::Json());
    // The body is taken out, so that All doesn't send it along with the record.
    record.erase("Body");
    // The id is made from the file's name without ".json", so it stays the same from start to
    // start and changes when the file is renamed.
    record["_id"] = engine::Codec::Sha256(file.stem().string()).substr(0, IdLength);

    // For "a.json" this is the folder "a" beside it.
    const std::filesystem::path texts = std::filesystem::path(file).replace_extension();
    if (std::filesystem::is_directory(texts))
        body["ConfigFiles"] = ConfigFiles(texts, record.value("ConfigVersion", engine::Json(0)));
    // This must follow the step above, since a record may have its whole body from the folder.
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
    // An unknown or empty bucket gives an empty list. Records come in the order of their file
    // names.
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

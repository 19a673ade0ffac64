/*
 * Keeps downloaded pictures as one file per address and limits their age and total size. A request
 * reads its entry before going to the network and writes it after a good answer; both work on a
 * path from FileOf. Maintain clears old entries in a job.
 */
#include "engine/services/HttpCache.h"

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"

namespace engine {

// Looks at the file's name only; Read can still find none if the entry has no type line.
bool HttpCache::Has(std::string_view address) {
    return Files::Exists(FileOf(address));
}

std::optional<std::string> HttpCache::Read(std::string_view address) {
    std::optional<HttpAnswer> answer = ReadFile(FileOf(address));
    return answer ? std::optional(std::move(answer->Data)) : std::nullopt;
}

std::filesystem::path HttpCache::FileOf(std::string_view address) {
    // Hashed, because an address has slashes and may be too long for a file name.
    return Files::CacheFolder() / "pictures" / Codec::Md5(address);
}

// An entry is the content type's line, followed by the data.
std::optional<HttpAnswer> HttpCache::ReadFile(const std::filesystem::path& file) {
    const std::optional<std::string> entry = Files::Read(file);
    const size_t line = entry ? entry->find('\n') : std::string::npos;
    if (line == std::string::npos) return std::nullopt;
    // For "image/png" the line break is at 9 and the data starts at 10. Later line breaks belong
    // to the data. The status is fixed, since WriteFile keeps only answers with 200.
    return HttpAnswer{200, "OK", {{"Content-Type", entry->substr(0, line)}}, entry->substr(line + 1)};
}

void HttpCache::WriteFile(const std::filesystem::path& file, const HttpAnswer& answer) {
    const bool isForbidden = answer.Header("Cache-Control").find("no-store") != std::string::npos;
    if (answer.StatusCode != 200 || answer.IsPage() || isForbidden) return;
    // A failed write costs only the entry; the request keeps its answer.
    Guard("picture cache", [&] { Files::Write(file, answer.Header("Content-Type") + "\n" + answer.Data); });
}

void HttpCache::Maintain(double oldestDays, uint64_t mostBytes) {
    namespace fs = std::filesystem;
    // Any address gives the folder. It is worked out here, before the job starts, and copied into
    // it.
    const fs::path folder = FileOf("").parent_path();
    Jobs::Run([=] {
        struct Entry {
            fs::path file;
            fs::file_time_type written;
            uint64_t size;
        };
        std::vector<Entry> entries;
        std::error_code missing;
        // A missing folder gives an empty loop.
        for (const fs::directory_entry& entry : fs::directory_iterator(folder, missing))
            if (entry.is_regular_file()) entries.push_back({entry.path(), entry.last_write_time(), entry.file_size()});
        std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.written > b.written; });
        const auto oldest =
            fs::file_time_type::clock::now() - std::chrono::duration_cast<fs::file_time_type::duration>(
                                                   std::chrono::duration<double, std::ratio<86400>>(oldestDays));
        uint64_t kept = 0;
        for (const Entry& entry : entries) {
            // Deleted entries count too, so after the first that goes over, all older ones go.
            // With a limit of 100 and sizes 60, 50 and 10, newest first, the sums are 60, 110 and
            // 120, and only the first stays.
            kept += entry.size;
            if (entry.written < oldest || kept > mostBytes) Files::Delete(entry.file);
        }
    });
}

}  // namespace engine

// The disk cache for pictures from the web, in the profile's cache folder.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/services/Http.h"

namespace engine::HttpCache {

bool Has(std::string_view address);
// The picture's bytes, or none.
std::optional<std::string> Read(std::string_view address);

// Deletes entries older than that, then the oldest until the rest fits. Runs as a job.
void Maintain(double oldestDays, uint64_t mostBytes);

// For the requests, which read and write entries on their own thread.
std::filesystem::path FileOf(std::string_view address);
std::optional<HttpAnswer> ReadFile(const std::filesystem::path& file);
// Keeps a picture that came whole, unless its server forbids that. A web page is none.
void WriteFile(const std::filesystem::path& file, const HttpAnswer& answer);

}  // namespace engine::HttpCache

// Files in which the operator tells the back end something. They are written by people, so they may hold comments.
#pragma once

#include <filesystem>
#include <vector>

#include "engine/services/Json.h"

namespace server::JsonFiles {

// What lies in a folder, in the order of the names. Throws where there is no such folder.
std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder);
// Its files of this kind alone.
std::vector<std::filesystem::path> In(const std::filesystem::path& folder);
// Throws, and names the file, where it is no JSON object.
engine::Json Read(const std::filesystem::path& file);

}  // namespace server::JsonFiles

/*
 * Lists folders and reads the JSON files in them for code that loads what the operator wrote. In
 * narrows down what EntriesOf finds, and Read turns one file into an object or throws an error.
 */
#include "server/JsonFiles.h"

#include <algorithm>

#include "engine/services/Files.h"

namespace server {

std::vector<std::filesystem::path> JsonFiles::EntriesOf(const std::filesystem::path& folder) {
    if (!std::filesystem::is_directory(folder)) throw engine::Error("no such folder: " + folder.string());
    std::vector<std::filesystem::path> entries;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) entries.push_back(entry.path());
    // A directory iterator promises no order, so sorting makes each start read the files alike.
    std::ranges::sort(entries);
    return entries;
}

std::vector<std::filesystem::path> JsonFiles::In(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files = EntriesOf(folder);
    // The comparison minds case: "a.JSON" is left out.
    std::erase_if(files, [](const std::filesystem::path& file) { return file.extension() != ".json"; });
    return files;
}

engine::Json JsonFiles::Read(const std::filesystem::path& file) {
    engine::Json object;
    try {
        object = engine::Json::parse(engine::Files::ReadExisting(file), nullptr, true, /*ignore_comments=*/true);
    } catch (const engine::Json::exception& exception) {
        throw engine::Error(file.string() + ": " + exception.what());
    }
    // A list or a bare number is valid JSON too, but callers look up members by name.
    if (!object.is_object()) throw engine::Error(file.string() + ": not a JSON object");
    return object;
}

}  // namespace server

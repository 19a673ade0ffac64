/*
 * Keeps a list of the files in the added folders and reads each one when it is first asked for.
 * Load and LoadInBackground share the list: both store the bytes there with the file's change
 * time, by which Load sees whether they are out of date. The list has no lock; the reading job
 * therefore works on copies alone, and the list is updated in the function that follows it.
 */
#include "engine/services/Resources.h"

#include <map>
#include <vector>

#include "engine/base/Text.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"

namespace engine {

namespace {

namespace fs = std::filesystem;

struct KnownFile {
    fs::path file;
    fs::file_time_type changed;  // when the resource was read
    ResourcePointer resource;    // none until it is asked for
};

// By path without extension.
std::map<std::string, std::vector<KnownFile>, std::less<>>& KnownFiles() {
    static std::map<std::string, std::vector<KnownFile>, std::less<>> files;
    return files;
}

// Files that differ only in extension share a path; without an extension the first one added is
// taken. The extension includes its dot, as in ".png". The pointer holds only until AddFolder or
// RemoveFolders changes the list.
KnownFile* Find(std::string_view path, std::string_view extension) {
    const auto found = KnownFiles().find(path);
    if (found == KnownFiles().end()) return nullptr;
    for (KnownFile& known : found->second)
        if (extension.empty() || known.file.extension() == extension) return &known;
    return nullptr;
}

ResourcePointer ReadFile(const fs::path& file) {
    std::optional<std::string> bytes = Files::Read(file);
    return bytes ? std::make_shared<const Resource>(Resource{file, std::move(*bytes)}) : nullptr;
}

fs::file_time_type ChangeTime(const fs::path& file) {
    std::error_code missing;
    return fs::last_write_time(file, missing);
}

}  // namespace

void Resources::AddFolder(const fs::path& folder, std::string_view prefix) {
    std::vector<fs::path> files;
    std::error_code missing;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, missing))
        if (entry.is_regular_file()) files.push_back(entry.path());
    // Directories are listed in no fixed order; sorting makes the first match the same everywhere.
    std::sort(files.begin(), files.end());
    for (fs::path& file : files) {
        // With the prefix "x/", the file ui/icon.png of the folder becomes "x/ui/icon". The prefix
        // is joined as it stands, without a slash.
        const fs::path path = file.lexically_relative(folder).replace_extension();
        KnownFiles()[std::string(prefix) + path.generic_string()].push_back({std::move(file), {}, nullptr});
    }
}

void Resources::RemoveFolders() {
    KnownFiles().clear();
}

ResourcePointer Resources::Load(std::string_view path, std::string_view extension) {
    KnownFile* known = Find(path, extension);
    if (known == nullptr) return nullptr;
    // Taken before reading, so that a change during the read shows up at the next call.
    const fs::file_time_type changed = ChangeTime(known->file);
    if (!known->resource || known->changed != changed) {
        known->resource = ReadFile(known->file);
        known->changed = changed;
    }
    return known->resource;
}

std::shared_ptr<const ResourceLoad> Resources::LoadInBackground(std::string_view path, std::string_view extension) {
    auto load = std::make_shared<ResourceLoad>();
    const KnownFile* known = Find(path, extension);
    if (known == nullptr) {
        load->Done = true;
        return load;
    }
    struct Reading {
        fs::file_time_type changed;
        ResourcePointer resource;
    };
    auto reading = std::make_shared<Reading>();
    // Reads even where a resource is already held. The job gets a copy of the file's path, as the
    // list may change meanwhile; for the same reason the entry is looked up again afterwards. A
    // failed read leaves the held resource alone and gives an empty Result.
    Jobs::Run(
        [reading, file = known->file] {
            reading->changed = ChangeTime(file);
            reading->resource = ReadFile(file);
        },
        Free([load, reading, path = std::string(path), extension = std::string(extension)] {
            if (KnownFile* known = Find(path, extension); known != nullptr && reading->resource) {
                known->resource = reading->resource;
                known->changed = reading->changed;
            }
            load->Result = reading->resource;
            load->Done = true;
        }));
    return load;
}

// A missing file and an empty one both give an empty text; Exists tells whether the path is
// listed.
std::string Resources::LoadText(std::string_view path) {
    const ResourcePointer resource = Load(path);
    return resource ? std::string(WithoutByteOrderMark(resource->Bytes)) : std::string();
}

bool Resources::Exists(std::string_view path, std::string_view extension) {
    return Find(path, extension) != nullptr;
}

// A count of one means that only the list holds the resource. The entry stays, and the next Load
// reads the file again.
void Resources::ReleaseUnused() {
    for (auto& [path, files] : KnownFiles())
        for (KnownFile& known : files)
            if (known.resource.use_count() == 1) known.resource.reset();
}

}  // namespace engine

// The files that the game is built with, found by their path without extension: "Config/Items" may be
// assets/Config/Items.txt. A missing one is no error.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

struct Resource {
    std::filesystem::path File;
    std::string Bytes;
};
using ResourcePointer = std::shared_ptr<const Resource>;

// A load that runs in the background. The result is none where the resource is missing.
struct ResourceLoad {
    bool Done = false;
    ResourcePointer Result;
};

namespace Resources {

// Makes a folder's files known, those in its subfolders too. Paths begin with `prefix`, which may rename a folder:
// AddFolder("assets/config", "Config/"). Where two files share a path, the folder added first wins, then the extension
// that comes first in the alphabet.
void AddFolder(const std::filesystem::path& folder, std::string_view prefix = "");
void RemoveFolders();

// The resource, or none. With an extension (".png") only a file of that kind will do. It is read once and kept until
// ReleaseUnused; a file that has changed is read again.
ResourcePointer Load(std::string_view path, std::string_view extension = "");
// Poll the answer; it is done in a Jobs::Pump.
std::shared_ptr<const ResourceLoad> LoadInBackground(std::string_view path, std::string_view extension = "");
// Its text, without a byte-order mark; empty where missing.
std::string LoadText(std::string_view path);
bool Exists(std::string_view path, std::string_view extension = "");

// Drops what nobody holds any more.
void ReleaseUnused();

}  // namespace Resources

}  // namespace engine

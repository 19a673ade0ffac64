// The player's files: one profile folder holds everything that the game keeps between runs.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine::Files {

using Path = std::filesystem::path;

// Where a program of this name keeps its profile: in the user's data folder ($XDG_DATA_HOME, else ~/.local/share).
Path UserFolder(std::string_view program);

// Sets the profile folder and makes it where missing, for this user only. It comes before everything that stores.
void SetProfile(const Path& folder);
// Answers whether no other program holds the profile, and holds it from now on. One that can't be written is free to
// all.
bool LockProfile();
// The folders below throw until a profile is set, so that a test never touches the user's own.
const Path& ProfileFolder();
Path PersistentFolder();  // what the game downloads and keeps
Path DataFolder();        // what the game itself writes for people to read, such as edited levels
Path CacheFolder();       // what may vanish at any time

// The whole file; none where there is no such file. Throws where there is one that can't be read.
std::optional<std::string> Read(const Path& file);
// The same for a file that must be there: throws where it isn't.
std::string ReadExisting(const Path& file);

enum class Access { Normal, OwnerOnly };
// Replaces the file as a whole: after a crash it holds the old bytes or the new ones, never a part. Missing folders are
// made. Throws, and leaves the old file, when that fails.
void Write(const Path& file, std::string_view bytes, Access access = Access::Normal);

bool Exists(const Path& file);
// Nothing happens where there is no such file.
void Delete(const Path& file);
// Keeps a damaged file beside its old place, under a name of its own: "NAME.damaged", "NAME.damaged2" and so on.
// Nothing happens where there is no such file.
void SetAside(const Path& file);

}  // namespace engine::Files

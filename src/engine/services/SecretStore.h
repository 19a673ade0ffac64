// Tokens and identities: texts by name, in the user's keyring or in a file that only the user can read.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace engine::SecretStore {

// Comes before the first use; until then secrets live in memory. A secret that the file holds wins over the keyring and
// stays in the file. While the user leaves the keyring locked, the secrets in it are missing, and what is set in their
// place lasts for this run only. Tests and scripted runs go without the keyring, which belongs to the user and not to
// the profile.
enum class Keyring { None, Use };
void Open(const std::filesystem::path& file, Keyring keyring, std::string_view program);

bool Has(std::string_view name);
std::string Get(std::string_view name);  // empty where missing
void Set(std::string_view name, std::string_view secret);
void Delete(std::string_view name);

// Tries again what the disk refused. The main loop calls it once a frame.
void Pump();

}  // namespace engine::SecretStore

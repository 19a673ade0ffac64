// Tokens and identities: texts by name, in the user's keyring or in a file that only the user can read.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Life.h"
#include "engine/services/Keyring.h"

namespace engine::SecretStore {

// Comes before the first use; until then secrets live in memory. A secret that the file holds wins over the keyring and
// stays in the file. The keyring belongs to the user and not to the profile, so only one of his profiles may use it.
void Open(const std::filesystem::path& file, std::optional<Keyring> keyring = {});

// Brings what the keyring holds. The user may have to unlock it, so that happens on a thread of its own. Until then its
// secrets are missing, and what is changed lasts no longer. The call comes in a later frame: with false where the
// keyring keeps back what it holds; the next call asks it again.
void Load(Callback<void(bool isThere)> loaded);

bool Has(std::string_view name);
std::string Get(std::string_view name);  // empty where missing
void Set(std::string_view name, std::string_view secret);
void Delete(std::string_view name);
std::vector<std::string> Names();

// Tries again what the disk refused. The main loop calls it once a frame.
void Pump();

}  // namespace engine::SecretStore

#include "engine/services/SecretStore.h"

#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include <libsecret/secret.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Files.h"
#include "engine/services/Json.h"

namespace engine {

namespace {

using Secrets = std::map<std::string, std::string, std::less<>>;

constexpr double Never = std::numeric_limits<double>::infinity();
constexpr double RetryAfter = 1;  // seconds

struct SecretState {
    std::filesystem::path file;
    std::string program;
    bool keyring = false;
    Secrets inFile;
    std::map<std::string, std::optional<std::string>, std::less<>> fromKeyring;  // what it answered; it is slow to ask
    std::set<std::string, std::less<>> lockedAway;
    double writeAt = Never;  // of real time, where the disk has refused the file
};

SecretState& State() {
    static SecretState state;
    return state;
}

const SecretSchema& Schema() {
    static const SecretSchema schema = [] {
        SecretSchema made{};
        made.name = "engine.secret";
        made.flags = SECRET_SCHEMA_NONE;
        made.attributes[0] = {"program", SECRET_SCHEMA_ATTRIBUTE_STRING};
        made.attributes[1] = {"name", SECRET_SCHEMA_ATTRIBUTE_STRING};
        return made;
    }();
    return schema;
}

// A keyring that fails once is left alone for the rest of the run.
bool Works(GError* error) {
    if (error == nullptr) return true;
    Log::Info(std::string("secrets go to the private file, since the keyring isn't available: ") + error->message);
    g_error_free(error);
    State().keyring = false;
    return false;
}

// Whether the keyring has the secret but did not show it, since the user left it locked.
bool IsLockedAway(const std::string& name) {
    GError* error = nullptr;
    GList* items = secret_password_search_sync(&Schema(), SECRET_SEARCH_NONE, nullptr, &error, "program",
                                               State().program.c_str(), "name", name.c_str(), nullptr);
    const bool found = Works(error) && items != nullptr;
    g_list_free_full(items, g_object_unref);
    return found;
}

const std::optional<std::string>& AskKeyring(const std::string& name) {
    SecretState& state = State();
    const auto known = state.fromKeyring.find(name);
    if (known != state.fromKeyring.end()) return known->second;
    std::optional<std::string>& answer = state.fromKeyring[name];
    if (!state.keyring) return answer;
    GError* error = nullptr;
    char* secret = secret_password_lookup_sync(&Schema(), nullptr, &error, "program", state.program.c_str(), "name",
                                               name.c_str(), nullptr);
    if (Works(error) && secret != nullptr)
        answer = secret;
    else if (state.keyring && IsLockedAway(name))
        state.lockedAway.insert(name);
    secret_password_free(secret);
    return answer;
}

bool StoreInKeyring(const std::string& name, const std::string& secret) {
    SecretState& state = State();
    if (!state.keyring) return false;
    GError* error = nullptr;
    secret_password_store_sync(&Schema(), SECRET_COLLECTION_DEFAULT, (state.program + ": " + name).c_str(),
                               secret.c_str(), nullptr, &error, "program", state.program.c_str(), "name", name.c_str(),
                               nullptr);
    return Works(error);
}

void DeleteFromKeyring(const std::string& name) {
    SecretState& state = State();
    if (!state.keyring) return;
    GError* error = nullptr;
    secret_password_clear_sync(&Schema(), nullptr, &error, "program", state.program.c_str(), "name", name.c_str(),
                               nullptr);
    Works(error);
}

void WriteFile() {
    SecretState& state = State();
    if (state.file.empty()) return;
    Json document = Json::object();
    for (const auto& [name, secret] : state.inFile) document[name] = secret;
    try {
        Files::Write(state.file, PrintJsonIndented(document), Files::Access::OwnerOnly);
        state.writeAt = Never;
    } catch (const std::exception& error) {
        Log::ErrorOnce(std::string("secrets stay in memory until they can be written: ") + error.what());
        state.writeAt = Time::RealTime() + RetryAfter;
    }
}

}  // namespace

void SecretStore::Open(const std::filesystem::path& file, Keyring keyring, std::string_view program) {
    SecretState& state = State();
    state = {file, std::string(program), keyring == Keyring::Use, {}, {}, {}, Never};
    const bool isRead = Guard("the secrets' file", [&] {
        const std::optional<std::string> text = Files::Read(file);
        const Json document = text ? ParseJson(*text) : Json::object();
        for (const auto& [name, secret] : document.items()) state.inFile[name] = secret.get<std::string>();
    });
    if (!isRead) Guard("the secrets' file", [&] { Files::SetAside(file); });
}

bool SecretStore::Has(std::string_view name) {
    return State().inFile.contains(name) || AskKeyring(std::string(name)).has_value();
}

std::string SecretStore::Get(std::string_view name) {
    const auto found = State().inFile.find(name);
    return found != State().inFile.end() ? found->second : AskKeyring(std::string(name)).value_or("");
}

void SecretStore::Set(std::string_view name, std::string_view secret) {
    if (Has(name) && Get(name) == secret) return;
    SecretState& state = State();
    const std::string key(name), value(secret);
    // What takes the place of a secret that is locked away lasts for this run, so that the old one comes back.
    if (!state.inFile.contains(name) && (state.lockedAway.contains(name) || StoreInKeyring(key, value))) {
        state.fromKeyring[key] = value;
        return;
    }
    state.inFile[key] = value;
    WriteFile();
}

void SecretStore::Delete(std::string_view name) {
    SecretState& state = State();
    const std::string key(name);
    if (state.inFile.erase(key) != 0) WriteFile();
    DeleteFromKeyring(key);
    state.fromKeyring[key] = std::nullopt;
}

void SecretStore::Pump() {
    if (Time::RealTime() >= State().writeAt) WriteFile();
}

}  // namespace engine

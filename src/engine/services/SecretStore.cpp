#include "engine/services/SecretStore.h"

#include <limits>
#include <map>
#include <memory>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"
#include "engine/services/Json.h"

namespace engine {

namespace {

using Secrets = std::map<std::string, std::string, std::less<>>;
using Changes = std::map<std::string, std::optional<std::string>>;

constexpr double NoRetry = std::numeric_limits<double>::infinity();
constexpr double SecondsToRetry = 1;
// Stands in the file once the keyring holds something: from then on, one that doesn't answer is not an empty one.
constexpr const char* UsesKeyring = "(keyring)";

struct SecretState {
    std::filesystem::path file;
    std::optional<std::string> text;  // that it holds, as far as this run knows
    std::optional<Keyring> keyring;
    bool isLoaded = false, isLoading = false, isStoring = false;
    Secrets inFile, inKeyring;
    Changes changes;  // that the keyring has yet to take
    std::vector<Callback<void(bool)>> waiting;
    double writeAt = NoRetry;  // of real time, where the disk has refused the file
};

std::shared_ptr<SecretState>& Current() {
    static std::shared_ptr<SecretState> state = std::make_shared<SecretState>();
    return state;
}
SecretState& TheSecrets() {
    return *Current();
}

void WriteFile() {
    SecretState& state = TheSecrets();
    if (state.file.empty()) return;
    Json document = Json::object();
    for (const auto& [name, secret] : state.inFile) document[name] = secret;
    try {
        // With a disk that was mounted late, say, come the secrets of an earlier run.
        const std::optional<std::string> there = Files::Read(state.file);
        if (there && there != state.text) throw Error("the file has changed");
        const std::string text = PrintJsonIndented(document);
        Files::Write(state.file, text, Files::Access::OwnerOnly);
        state.text = text;
        state.writeAt = NoRetry;
    } catch (const std::exception& error) {
        Log::ErrorOnce(std::string("secrets stay in memory until they can be written: ") + error.what());
        state.writeAt = Time::RealTime() + SecondsToRetry;
    }
}

void KeepInFile(const std::string& name, const std::string& secret) {
    TheSecrets().inFile[name] = secret;
    TheSecrets().inKeyring.erase(name);
    WriteFile();
}

void StoreChanges();

// What the keyring has refused goes into the file.
void EndStoring(const Changes& changes, const Secrets& refused) {
    SecretState& state = TheSecrets();
    state.isStoring = false;
    for (const auto& [name, secret] : refused)
        if (!state.changes.contains(name)) KeepInFile(name, secret);
    if (refused.size() < changes.size() && !state.inFile.contains(UsesKeyring)) KeepInFile(UsesKeyring, "");
    StoreChanges();
}

// One job after the other, so that none overtakes an earlier one.
void StoreChanges() {
    SecretState& state = TheSecrets();
    if (state.isStoring || state.changes.empty()) return;
    state.isStoring = true;
    const auto changes = std::make_shared<const Changes>(std::exchange(state.changes, {}));
    const auto refused = std::make_shared<Secrets>();
    Jobs::Run(
        [changes, refused, keyring = *state.keyring] {
            for (const auto& [name, secret] : *changes)
                if (!keyring.Change(name, secret) && secret) refused->emplace(name, *secret);
        },
        Free([changes, refused, store = Current()] {
            if (store == Current()) EndStoring(*changes, *refused);
        }));
}

void TakeContents(const Keyring::Contents& contents) {
    SecretState& state = TheSecrets();
    if ((contents.IsLocked || !contents.IsThere) && state.inFile.contains(UsesKeyring)) return;
    state.isLoaded = true;
    if (!contents.IsThere) state.keyring.reset();
    const Secrets before = std::exchange(state.inKeyring, contents.Secrets);
    for (const auto& [name, secret] : before)
        if (!SecretStore::Has(name)) SecretStore::Set(name, secret);
}

void EndLoading() {
    SecretState& state = TheSecrets();
    state.isLoading = false;
    const auto waiting = std::exchange(state.waiting, {});
    for (const auto& loaded : waiting) Guard("loaded secrets", [&] { loaded(state.isLoaded || !state.keyring); });
}

}  // namespace

void SecretStore::Open(const std::filesystem::path& file, std::optional<Keyring> keyring) {
    Current() = std::make_shared<SecretState>();
    SecretState& state = TheSecrets();
    state.file = file;
    state.keyring = std::move(keyring);
    const bool isRead = Guard("the secrets' file", [&] {
        state.text = Files::Read(file);
        const Json document = state.text ? ParseJson(*state.text) : Json::object();
        for (const auto& [name, secret] : document.items()) state.inFile[name] = secret.get<std::string>();
    });
    if (!isRead) Guard("the secrets' file", [&] { Files::SetAside(file); });
}

void SecretStore::Load(Callback<void(bool isThere)> loaded) {
    SecretState& state = TheSecrets();
    state.waiting.push_back(std::move(loaded));
    if (std::exchange(state.isLoading, true)) return;
    const auto contents = std::make_shared<Keyring::Contents>();
    const bool isAsked = state.keyring && !state.isLoaded;
    std::function<void()> read;
    if (isAsked) read = [contents, keyring = *state.keyring] { *contents = keyring.Read(); };
    Jobs::Run(std::move(read), Free([contents, isAsked, store = Current()] {
                  if (store != Current()) return;
                  if (isAsked) TakeContents(*contents);
                  EndLoading();
              }));
}

bool SecretStore::Has(std::string_view name) {
    return TheSecrets().inFile.contains(name) || TheSecrets().inKeyring.contains(name);
}

std::string SecretStore::Get(std::string_view name) {
    for (const Secrets* secrets : {&TheSecrets().inFile, &TheSecrets().inKeyring})
        if (const auto found = secrets->find(name); found != secrets->end()) return found->second;
    return "";
}

void SecretStore::Set(std::string_view name, std::string_view secret) {
    if (Has(name) && Get(name) == secret) return;
    SecretState& state = TheSecrets();
    const std::string key(name), value(secret);
    if (!state.keyring || state.inFile.contains(key)) return KeepInFile(key, value);
    state.inKeyring[key] = value;
    if (!state.isLoaded) return;
    state.changes[key] = value;
    StoreChanges();
}

void SecretStore::Delete(std::string_view name) {
    SecretState& state = TheSecrets();
    const std::string key(name);
    if (state.inFile.erase(key) != 0) WriteFile();
    if (state.inKeyring.erase(key) == 0 || !state.isLoaded) return;
    state.changes[key] = std::nullopt;
    StoreChanges();
}

std::vector<std::string> SecretStore::Names() {
    std::vector<std::string> names;
    for (const Secrets* secrets : {&TheSecrets().inFile, &TheSecrets().inKeyring})
        for (const auto& [name, secret] : *secrets) names.push_back(name);
    return names;
}

void SecretStore::Pump() {
    if (Time::RealTime() >= TheSecrets().writeAt) WriteFile();
}

}  // namespace engine

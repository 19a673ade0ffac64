/*
 * Keeps typed values by key in memory and passes changes on to a writer, if the store has one.
 * Reads and writes touch only m_values; each write also notes its result in m_changes, which Pump
 * hands over and Flush pushes through. A store without a writer notes nothing and lives in memory
 * alone.
 */
#include "engine/services/KeyStore.h"

#include "engine/services/KeyStoreWriter.h"

namespace engine {

namespace {

// Never holds null: it starts with a store without a file, and SetCurrent puts another such store
// in place of null.
std::unique_ptr<KeyStore>& CurrentStore() {
    static std::unique_ptr<KeyStore> store = std::make_unique<KeyStore>();
    return store;
}

}  // namespace

KeyStore::KeyStore() = default;

KeyStore::KeyStore(const std::filesystem::path& file, const std::vector<std::string>& progressKeys)
    : m_writer(std::make_unique<KeyStoreWriter>(file, progressKeys, m_values)) {}

KeyStore::~KeyStore() {
    Flush();
}

KeyStore& KeyStore::Current() {
    return *CurrentStore();
}

void KeyStore::SetCurrent(std::unique_ptr<KeyStore> store) {
    // Destroys the former store, which flushes it; references got from Current earlier end here.
    CurrentStore() = store ? std::move(store) : std::make_unique<KeyStore>();
}

bool KeyStore::Has(std::string_view key) const {
    return m_values.find(key) != m_values.end();
}

// Null both for a missing key and for a value of another kind, so GetInt on a stored float answers
// `otherwise`.
template <typename Kind>
const Kind* KeyStore::Find(std::string_view key) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : std::get_if<Kind>(&found->second);
}

std::vector<std::string> KeyStore::Keys() const {
    std::vector<std::string> keys;
    // Entries with the variant's first alternative are left out here, though Has counts them.
    for (const auto& [key, value] : m_values)
        if (value.index() != 0) keys.push_back(key);
    return keys;
}

int KeyStore::GetInt(std::string_view key, int otherwise) const {
    const int* value = Find<int>(key);
    return value == nullptr ? otherwise : *value;
}

float KeyStore::GetFloat(std::string_view key, float otherwise) const {
    const float* value = Find<float>(key);
    return value == nullptr ? otherwise : *value;
}

std::string KeyStore::GetString(std::string_view key, std::string_view otherwise) const {
    const std::string* value = Find<std::string>(key);
    return value == nullptr ? std::string(otherwise) : *value;
}

template <typename Kind, typename Argument>
void KeyStore::Set(std::string_view key, Argument value) {
    // An equal value of the same kind causes no change to write. The float 1 over the int 1 does,
    // as the kind differs.
    if (const Kind* old = Find<Kind>(key); old != nullptr && *old == value) return;
    const std::string name(key);
    m_values.insert_or_assign(name, Kind(value));
    if (m_writer) m_changes.Values.insert_or_assign(name, Kind(value));
}

void KeyStore::SetInt(std::string_view key, int value) {
    Set<int>(key, value);
}
void KeyStore::SetFloat(std::string_view key, float value) {
    Set<float>(key, value);
}
void KeyStore::SetString(std::string_view key, std::string_view value) {
    Set<std::string>(key, value);
}

void KeyStore::Copy(std::string_view key, std::string_view newKey) {
    const auto found = m_values.find(key);
    if (found == m_values.end()) return;
    // A copy, so that the insertion below can't disturb it.
    const KeyValue value = found->second;
    m_values.insert_or_assign(std::string(newKey), value);
    if (m_writer) m_changes.Values.insert_or_assign(std::string(newKey), value);
}

void KeyStore::Rename(std::string_view key, std::string_view newKey) {
    // Without this, Copy would change nothing and Delete would then remove the value.
    if (key == newKey) return;
    Copy(key, newKey);
    Delete(key);
}

void KeyStore::Delete(std::string_view key) {
    const auto found = m_values.find(key);
    if (found == m_values.end()) return;
    // An empty value marks the deletion for the writer. It is noted before the erase, which ends
    // `found`.
    if (m_writer) m_changes.Values.insert_or_assign(found->first, std::monostate());
    m_values.erase(found);
}

void KeyStore::DeleteAll() {
    m_values.clear();
    // Drops the changes noted so far. The flag says that the values stand for the whole store, so
    // later ones add to an empty one.
    m_changes = {{}, m_writer != nullptr};
}

void KeyStore::Pump() {
    if (!m_writer) return;
    // A full copy already contains the pending changes, deletions included, and replaces them.
    if (m_writer->AsksForAll()) m_changes = {m_values, true};
    if (!m_changes.Empty()) m_writer->Add(std::exchange(m_changes, {}));
}

bool KeyStore::Flush() {
    Pump();
    if (!m_writer || m_writer->Flush()) return true;
    Pump();  // that the file is damaged may have shown only now
    return m_writer->Flush();
}

bool KeyStore::HasOther() const {
    return m_writer && m_writer->HasOther();
}

// Needs a writer, which HasOther confirms. Values found replace those in memory, and changes not
// yet handed over are lost; if none are found, the next Pump hands over everything in memory.
void KeyStore::TakeOther() {
    KeyValues values;
    m_writer = m_writer->Anew(values);
    // It may have gone again meanwhile.
    const bool isThere = !values.empty();
    if (isThere) m_values = std::move(values);
    m_changes = isThere ? KeyChanges() : KeyChanges{m_values, true};
}

bool KeyStore::HasFailed() const {
    return m_writer && m_writer->HasFailed();
}

}  // namespace engine

#include "engine/services/Keyring.h"

#include <memory>

#include <libsecret/secret.h>

#include "engine/base/Log.h"
#include "engine/services/Jobs.h"

namespace engine {

namespace {

template <typename Type>
using Owned = std::unique_ptr<Type, decltype(&g_object_unref)>;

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

// What a call that waits is ended by.
class Ending {
public:
    GCancellable* Get() const { return m_cancellable.get(); }

private:
    Owned<GCancellable> m_cancellable{g_cancellable_new(), g_object_unref};
    std::stop_callback<std::function<void()>> m_callback{Jobs::StopToken(),
                                                         [this] { g_cancellable_cancel(m_cancellable.get()); }};
};

bool Works(GError* error) {
    if (error == nullptr) return true;
    Log::Info(std::string("the keyring isn't available: ") + error->message);
    g_error_free(error);
    return false;
}

// The user's own keyring stands open afterwards, if he agrees. A locked one doesn't even tell what it has.
bool IsOpen(GCancellable* ending) {
    const Owned<SecretService> service(secret_service_get_sync(SECRET_SERVICE_NONE, ending, nullptr), g_object_unref);
    if (service == nullptr) return true;
    const Owned<SecretCollection> keyring(secret_collection_for_alias_sync(service.get(), SECRET_COLLECTION_DEFAULT,
                                                                           SECRET_COLLECTION_NONE, ending, nullptr),
                                          g_object_unref);
    if (keyring == nullptr || !secret_collection_get_locked(keyring.get())) return true;
    GList entry{keyring.get(), nullptr, nullptr};
    return secret_service_unlock_sync(service.get(), &entry, ending, nullptr, nullptr) > 0;
}

}  // namespace

Keyring::Contents Keyring::Read() const {
    const Ending ending;
    const bool isOpen = IsOpen(ending.Get());
    GError* error = nullptr;
    constexpr auto All = static_cast<SecretSearchFlags>(SECRET_SEARCH_ALL | SECRET_SEARCH_UNLOCK);
    GList* const items =
        secret_password_search_sync(&Schema(), All, ending.Get(), &error, "program", m_program.c_str(), nullptr);
    Contents contents;
    contents.IsThere = Works(error);
    contents.IsLocked = !isOpen;
    for (const GList* entry = items; entry != nullptr; entry = entry->next) {
        auto* const item = SECRET_RETRIEVABLE(entry->data);
        SecretValue* const secret = secret_retrievable_retrieve_secret_sync(item, ending.Get(), nullptr);
        GHashTable* const attributes = secret_retrievable_get_attributes(item);
        const auto* const name = static_cast<const char*>(g_hash_table_lookup(attributes, "name"));
        if (secret == nullptr)
            contents.IsLocked = true;
        else if (const char* text = secret_value_get_text(secret); name != nullptr && text != nullptr)
            contents.Secrets[name] = text;
        g_hash_table_unref(attributes);
        if (secret != nullptr) secret_value_unref(secret);
    }
    g_list_free_full(items, g_object_unref);
    return contents;
}

bool Keyring::Change(const std::string& name, const std::optional<std::string>& secret) const {
    const Ending ending;
    GError* error = nullptr;
    if (secret)
        secret_password_store_sync(&Schema(), SECRET_COLLECTION_DEFAULT, (m_program + ": " + name).c_str(),
                                   secret->c_str(), ending.Get(), &error, "program", m_program.c_str(), "name",
                                   name.c_str(), nullptr);
    else
        secret_password_clear_sync(&Schema(), ending.Get(), &error, "program", m_program.c_str(), "name", name.c_str(),
                                   nullptr);
    return Works(error);
}

}  // namespace engine

#include "engine/services/Keyring.h"

#include <memory>

#include <libsecret/secret.h>

#include "engine/base/Errors.h"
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

// The calls of a job, which end with the program. The library's own waiting calls don't always: while the keyring asks
// the user for his password, they wait for him, or for an answer that not every keyring gives.
class Conversation {
public:
    Conversation() { g_main_context_push_thread_default(m_context.get()); }
    ~Conversation() { g_main_context_pop_thread_default(m_context.get()); }

    // Hands `call` what its function of the library takes for the answer, and waits for that.
    template <typename Call>
    GAsyncResult* Ask(const Call& call) {
        m_answer.reset();
        call(m_cancellable.get(), &Take, this);
        while (m_answer == nullptr) {
            if (Jobs::Stopping()) throw Error("the program ends before the keyring has answered");
            g_main_context_iteration(m_context.get(), TRUE);
        }
        return m_answer.get();
    }

private:
    static void Take(GObject*, GAsyncResult* answer, gpointer self) {
        g_object_ref(answer);
        static_cast<Conversation*>(self)->m_answer.reset(answer);
    }

    std::unique_ptr<GMainContext, decltype(&g_main_context_unref)> m_context{g_main_context_new(),
                                                                             g_main_context_unref};
    Owned<GCancellable> m_cancellable{g_cancellable_new(), g_object_unref};
    Owned<GAsyncResult> m_answer{nullptr, g_object_unref};
    std::stop_callback<std::function<void()>> m_end{Jobs::StopToken(), [this] {
                                                        g_cancellable_cancel(m_cancellable.get());
                                                        g_main_context_wakeup(m_context.get());
                                                    }};
};

bool Works(GError* error) {
    if (error == nullptr) return true;
    Log::Info(std::string("the keyring isn't available: ") + error->message);
    g_error_free(error);
    return false;
}

// The user's own keyring stands open afterwards, if he agrees. A locked one doesn't even tell what it has.
bool IsOpen(Conversation& desktop) {
    GAsyncResult* answer = desktop.Ask([](auto... taker) { secret_service_get(SECRET_SERVICE_NONE, taker...); });
    const Owned<SecretService> service(secret_service_get_finish(answer, nullptr), g_object_unref);
    if (service == nullptr) return true;
    answer = desktop.Ask([&](auto... taker) {
        secret_collection_for_alias(service.get(), SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, taker...);
    });
    const Owned<SecretCollection> keyring(secret_collection_for_alias_finish(answer, nullptr), g_object_unref);
    if (keyring == nullptr || !secret_collection_get_locked(keyring.get())) return true;
    GList entry{keyring.get(), nullptr, nullptr};
    answer = desktop.Ask([&](auto... taker) { secret_service_unlock(service.get(), &entry, taker...); });
    return secret_service_unlock_finish(service.get(), answer, nullptr, nullptr) > 0;
}

}  // namespace

Keyring::Contents Keyring::Read() const {
    Conversation desktop;
    const bool isOpen = IsOpen(desktop);
    constexpr auto All = static_cast<SecretSearchFlags>(SECRET_SEARCH_ALL | SECRET_SEARCH_UNLOCK);
    GAsyncResult* answer = desktop.Ask([&](auto... taker) {
        secret_password_search(&Schema(), All, taker..., "program", m_program.c_str(), nullptr);
    });
    GError* error = nullptr;
    GList* const items = secret_password_search_finish(answer, &error);
    Contents contents;
    contents.IsThere = Works(error);
    contents.IsLocked = !isOpen;
    for (const GList* entry = items; entry != nullptr; entry = entry->next) {
        auto* const item = SECRET_RETRIEVABLE(entry->data);
        answer = desktop.Ask([&](auto... taker) { secret_retrievable_retrieve_secret(item, taker...); });
        SecretValue* const secret = secret_retrievable_retrieve_secret_finish(item, answer, nullptr);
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
    Conversation desktop;
    GError* error = nullptr;
    if (secret)
        secret_password_store_finish(desktop.Ask([&](auto... taker) {
            secret_password_store(&Schema(), SECRET_COLLECTION_DEFAULT, (m_program + ": " + name).c_str(),
                                  secret->c_str(), taker..., "program", m_program.c_str(), "name", name.c_str(),
                                  nullptr);
        }),
                                     &error);
    else
        secret_password_clear_finish(desktop.Ask([&](auto... taker) {
            secret_password_clear(&Schema(), taker..., "program", m_program.c_str(), "name", name.c_str(), nullptr);
        }),
                                     &error);
    return Works(error);
}

}  // namespace engine

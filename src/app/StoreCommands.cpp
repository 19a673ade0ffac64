#include "app/StoreCommands.h"

#include "app/OutcomeWord.h"
#include "economy/LocalStore.h"
#include "economy/PaymentManager.h"
#include "engine/app/Driver.h"
#include "engine/services/Files.h"

namespace {

constexpr const char* StoreFile = "store.json";
std::unique_ptr<LocalStore> s_store;

void Open(const std::filesystem::path& profile) {
    s_store = std::make_unique<LocalStore>(profile / StoreFile);
    s_store->Take();
}

std::string Store(engine::Driver::Words words) {
    using Outcome = LocalStore::Outcome;
    constexpr std::pair<std::string_view, Outcome> Outcomes[] = {
        {"succeeds", Outcome::Succeeds}, {"fails", Outcome::Fails}, {"cancelled", Outcome::Cancelled},
        {"slow", Outcome::Slow},         {"late", Outcome::Late},   {"unheard", Outcome::Unheard}};
    const Outcome outcome = ReadOutcome(words, Outcomes);
    if (s_store == nullptr) {
        Open(engine::Files::ProfileFolder());
        PaymentManager::GetInstance().Reconnect();
    }
    s_store->SetOutcome(outcome);
    return {};
}

}  // namespace

void RegisterStoreCommands() {
    engine::Driver::Register("store",
                             "store OUTCOME                   sells without money: succeeds, fails, cancelled, slow "
                             "(reported after 12 s), late (after the next start), unheard (that it was granted)",
                             Store);
}

void ReopenStore(const std::filesystem::path& profile) {
    if (engine::Files::Exists(profile / StoreFile)) Open(profile);
}

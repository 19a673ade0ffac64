#include "core/BaseManager.h"

#include <algorithm>
#include <vector>

#include "engine/base/Errors.h"

namespace {

struct Slot {
    std::type_index type;
    void (*create)();
    std::unique_ptr<BaseManager> manager;
};

std::vector<Slot> s_slots;
std::vector<std::unique_ptr<BaseManager>> s_replaced;

}  // namespace

void BaseManager::Register(std::type_index type, void (*create)(), std::unique_ptr<BaseManager> manager) {
    const auto slot = std::ranges::find(s_slots, type, &Slot::type);
    if (slot == s_slots.end()) {
        s_slots.push_back({type, create, std::move(manager)});
        return;
    }
    slot->manager->EndCalls();
    s_replaced.push_back(std::exchange(slot->manager, std::move(manager)));
}

void BaseManager::Reload() {
    const auto slot = std::ranges::find(s_slots, std::type_index(typeid(*this)), &Slot::type);
    if (slot == s_slots.end()) throw engine::Error("a manager that was not created as one can't be reloaded");
    slot->create();
}

void BaseManager::ReloadAll() {
    // By index: a manager that is made for the first time meanwhile joins at the end.
    // One that fails must not leave the others with what the last player had.
    for (size_t i = 0; i < s_slots.size(); ++i)
        engine::Guard("reload of a manager", [i] { s_slots[i].manager->Reload(); });
}

void BaseManager::ReleaseReplaced() {
    s_replaced.clear();
}

void BaseManager::DestroyAll() {
    s_replaced.clear();
    while (!s_slots.empty()) s_slots.pop_back();
}

int BaseManager::Count() {
    return static_cast<int>(s_slots.size());
}

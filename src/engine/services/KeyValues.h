// What the key store keeps, and what changes in it.
#pragma once

#include <string>
#include <variant>

#include "engine/base/ByName.h"

namespace engine {

using KeyValue = std::variant<std::monostate, int, float, std::string>;  // empty: deleted

using KeyValues = ByName<KeyValue>;

struct KeyChanges {
    KeyValues Values;
    bool AreAll = false;  // no other key is left

    bool Empty() const { return Values.empty() && !AreAll; }
    // Adds what came later.
    void Merge(KeyChanges later) {
        if (later.AreAll || Empty()) {
            *this = std::move(later);
            return;
        }
        for (auto& [key, value] : later.Values) Values.insert_or_assign(key, std::move(value));
    }
};

}  // namespace engine

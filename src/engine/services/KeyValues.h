// What the key store keeps, and what changes in it.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

namespace engine {

using KeyValue = std::variant<std::monostate, int, float, std::string>;  // empty: deleted

struct KeyHash {
    using is_transparent = void;
    size_t operator()(std::string_view key) const { return std::hash<std::string_view>{}(key); }
};
using KeyValues = std::unordered_map<std::string, KeyValue, KeyHash, std::equal_to<>>;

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

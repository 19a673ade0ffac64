// Values found by their names. Nobody who looks for one has to make a string of its name first.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace engine {

struct NameHash {
    using is_transparent = void;
    size_t operator()(std::string_view name) const { return std::hash<std::string_view>{}(name); }
};

template <typename Value>
using ByName = std::unordered_map<std::string, Value, NameHash, std::equal_to<>>;

}  // namespace engine

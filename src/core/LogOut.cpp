#include "core/LogOut.h"

#include <algorithm>
#include <map>

namespace {

// Whether each stands for all keys that begin so. Other files fill it before this one's own variables would be made.
std::map<std::string, bool>& Kept() {
    static std::map<std::string, bool> kept;
    return kept;
}

}  // namespace

std::string LogOut::Keeps(const std::string& key) {
    Kept().emplace(key, false);
    return key;
}

std::string LogOut::KeepsAll(const std::string& beginning) {
    Kept().emplace(beginning, true);
    return beginning;
}

bool LogOut::Deletes(const std::string& key) {
    return std::ranges::none_of(Kept(), [&](const auto& entry) {
        const auto& [name, isBeginning] = entry;
        return isBeginning ? key.starts_with(name) : key == name;
    });
}

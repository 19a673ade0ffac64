#include "core/LogOut.h"

#include <algorithm>
#include <map>

namespace {

// Whether each stands for all keys that begin so.
using KeptNames = std::map<std::string, bool>;

// Other files fill them before this one's own variables would be made.
KeptNames& KeptForDevice() {
    static KeptNames names;
    return names;
}
KeptNames& KeptForAccount() {
    static KeptNames names;
    return names;
}

std::string AddName(KeptNames& names, const std::string& name, bool isBeginning) {
    names.emplace(name, isBeginning);
    return name;
}

bool ContainsName(const KeptNames& names, const std::string& key) {
    return std::ranges::any_of(names, [&](const auto& entry) {
        const auto& [name, isBeginning] = entry;
        return isBeginning ? key.starts_with(name) : key == name;
    });
}

}  // namespace

std::string LogOut::Keeps(const std::string& key) {
    return AddName(KeptForDevice(), key, false);
}
std::string LogOut::KeepsAll(const std::string& beginning) {
    return AddName(KeptForDevice(), beginning, true);
}
std::string LogOut::KeepsForAccount(const std::string& key) {
    return AddName(KeptForAccount(), key, false);
}
std::string LogOut::KeepsAllForAccount(const std::string& beginning) {
    return AddName(KeptForAccount(), beginning, true);
}

bool LogOut::Deletes(const std::string& key) {
    return !ContainsName(KeptForDevice(), key) && !IsOfAccount(key);
}

bool LogOut::IsOfAccount(const std::string& key) {
    return ContainsName(KeptForAccount(), key) && !ContainsName(KeptForDevice(), key);
}

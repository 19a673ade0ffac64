/*
 * Records for each declared key, or beginning of keys, who keeps its value at a log-out, and looks
 * that up again. The declaring functions all go through Add into one map, mostly while static
 * variables are being made; KeeperOf reads it.
 */
#include "core/LogOut.h"

#include <map>

namespace {

using Keeper = LogOut::Keeper;

struct Kept {
    Keeper By;
    bool IsBeginning;  // it stands for all keys that begin so
};

// Other files fill it before this one's own variables would be made.
std::map<std::string, Kept>& KeptNames() {
    static std::map<std::string, Kept> names;
    return names;
}

std::string Add(const std::string& name, Keeper keeper, bool isBeginning = false) {
    // The first declaration of a name wins: emplace leaves an existing entry as it is.
    KeptNames().emplace(name, Kept{keeper, isBeginning});
    return name;
}

}  // namespace

std::string LogOut::Keeps(const std::string& key) {
    return Add(key, Keeper::Device);
}
std::string LogOut::KeepsAll(const std::string& beginning) {
    return Add(beginning, Keeper::Device, true);
}
std::string LogOut::KeepsForAccount(const std::string& key) {
    return Add(key, Keeper::Account);
}
std::string LogOut::KeepsForPlayer(const std::string& key) {
    return Add(key, Keeper::Player);
}
std::string LogOut::KeepsAllForPlayer(const std::string& beginning) {
    return Add(beginning, Keeper::Player, true);
}
std::string LogOut::GoesWithPlayer(const std::string& key) {
    return Add(key, Keeper::NewAccount);
}

Keeper LogOut::KeeperOf(const std::string& key) {
    Keeper keeper = Keeper::Nobody;
    size_t longest = 0;
    for (const auto& [name, kept] : KeptNames()) {
        // The longest match decides: with KeepsAll("Box") and KeepsForPlayer("BoxOpened"),
        // "BoxOpened" goes to Player, "BoxCount" to Device.
        if (name.size() < longest || !(kept.IsBeginning ? key.starts_with(name) : key == name)) continue;
        longest = name.size();
        keeper = kept.By;
    }
    return keeper;
}

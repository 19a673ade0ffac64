/*
 * Switches the stored marks from one account to another by renaming their keys in the key store:
 * marks that leave get a prefix with their account's name, and those that come back lose it.
 * Follow only notes name and id when either matches the present owner or there is none yet;
 * otherwise it leaves the switch to PlayerRecord::Replace. LogOut switches without that detour.
 */
#include "cloud/AccountMarks.h"

#include <algorithm>

#include "cloud/AccountSecrets.h"
#include "cloud/CloudLoginManager.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/services/KeyStore.h"
#include "profile/PlayerRecord.h"

namespace {

const std::string PutAside = LogOut::KeepsAll("Of account ");

// Whose the marks are. The account's name changes when the player is bound to it, its id doesn't.
Stored<std::string> s_markAccount{LogOut::Keeps("MarksAccount")}, s_markUserId{LogOut::Keeps("MarksUserId")};

using Keeper = LogOut::Keeper;

void GiveMarksTo(const std::string& account, const std::string& userId, bool isSamePlayer) {
    AccountMarks::Leaving();
    engine::KeyStore& store = engine::KeyStore::Current();
    const std::string before = PutAside + s_markAccount.Get() + " ", now = PutAside + account + " ";
    const std::vector<std::string> keys = store.Keys();
    const bool isNew = std::ranges::none_of(keys, [&](const std::string& key) { return key.starts_with(now); });
    for (const std::string& key : keys) {
        const Keeper keeper = LogOut::KeeperOf(key);
        if (keeper == Keeper::Nobody || keeper == Keeper::Device) continue;
        // Only a guest's marks go along to an account that has none put aside here, and never
        // those kept for the account itself. Marks of the player also leave a copy with the old
        // account.
        const bool goesAlong = isSamePlayer && isNew && keeper != Keeper::Account;
        if (!goesAlong)
            store.Rename(key, before + key);
        else if (keeper == Keeper::Player)
            store.Copy(key, before + key);
    }
    // Runs after the present marks have made room. The list of keys is older than the renames, so
    // marks just put aside are not found here.
    for (const std::string& key : keys)
        if (key.starts_with(now)) store.Rename(key, key.substr(now.size()));
    s_markAccount = account;
    s_markUserId = userId;
}

}  // namespace

void AccountMarks::Follow(const std::string& account, const std::string& userId) {
    const bool isSame = s_markAccount->empty() || s_markAccount.Get() == account || s_markUserId.Get() == userId;
    if (isSame) {
        s_markAccount = account;
        s_markUserId = userId;
        return;
    }
    PlayerRecord::Replace([account, userId] {
        // Asked again, because another account may be logged in by the time this runs.
        if (CloudLoginManager::Instance->Account() == account) GiveMarksTo(account, userId, true);
    });
}

void AccountMarks::LogOut() {
    GiveMarksTo(AccountSecrets::Name(), "", false);
}

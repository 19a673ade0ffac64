#pragma once

#include "cloud/CloudLoginManager.h"

// The player's record on the back end; null while nobody is logged in.
inline CloudGameUser* Player() {
    const CloudLoginManager* login = CloudLoginManager::Instance;
    return login != nullptr && login->IsLoggedIn() ? login->CurrentUser().get() : nullptr;
}
// Whether he is still the one. An answer may come when another account has been logged in.
inline bool IsPlayer(const std::string& userId) {
    return Player() != nullptr && Player()->UserId() == userId;
}

#pragma once

#include "cloud/CloudLoginManager.h"

// The player's record on the back end; null while nobody is logged in.
inline CloudGameUser* Player() {
    const CloudLoginManager* login = CloudLoginManager::Instance;
    return login != nullptr && login->IsLoggedIn() ? login->CurrentUser().get() : nullptr;
}

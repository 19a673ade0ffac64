// What has been paid to an account stays paid. The stored marks of that (core/LogOut.h) are those of whoever is logged
// in; those of others wait on the device until they come back.
#pragma once

#include <string>

#include "engine/base/Event.h"

struct AccountMarks {
    // That account is logged in. Where the marks are another's, its own come back; one that is new here takes over what
    // the player has done as a guest. See PlayerRecord::Replace for when.
    static void Follow(const std::string& account, const std::string& userId);
    // The player leaves. The next one is the device's own account, until another is logged in.
    static void LogOut();

    // The present marks are put aside next: what isn't kept as one can be noted.
    static inline engine::Event<> Leaving;
};

// The password of the player's account. Account names are no secret, so each account has a password that nobody can
// guess, unless the title wants one for all.
#pragma once

#include <string>

class AccountPassword {
public:
    // The first use makes one; it stays on the device.
    static std::string Get();
};

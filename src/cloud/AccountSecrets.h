// What opens the player's account: its name, its password and the token of the last log-in. Each back end has its own,
// and none sees another's. The secret store must have been loaded.
#pragma once

#include <string>

class AccountSecrets {
public:
    // The name of the account that this device has made: no secret, but only its password opens it.
    static std::string Name();
    // Account names can be learnt, so each account has a password that nobody can guess, unless the title wants one for
    // all. The first use makes it.
    static std::string Password();
    // The password is lost: from here on the device has another account.
    static void BeginAnew();

    // Empty where there is none.
    static std::string Token();
    static void KeepToken(const std::string& token);
    static void DeleteToken();
};

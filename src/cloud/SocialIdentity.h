// Who the player is on a social platform, as the log-in to the back end asks. The social log-in answers; without one,
// nobody is known there.
#pragma once

#include <string>

#include "engine/base/Role.h"

class SocialIdentity : public engine::Role<SocialIdentity> {
public:
    // Whether the platform vouches for the player now.
    virtual bool HasLogined() const { return false; }
    // The platform's id of the player, which is also the name of his account, and the token that proves it. Both are
    // empty where there is none.
    virtual std::string GetSocialLoginID() const { return ""; }
    virtual std::string Token() const { return ""; }
    // Forgets the identity.
    virtual void CancelSDKLogin() {}
    // The identity is being bound to the account. Until that is over, nothing is uploaded and no log-in begins.
    virtual bool IsBinding() const { return false; }
};

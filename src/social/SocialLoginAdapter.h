// What the social log-in asks of one platform. An adapter answers through the manager: FillUserData and
// ChangeSDKState.
#pragma once

#include <string>

#include "engine/base/Life.h"

class SocialLoginAdapter : public engine::Living {
public:
    virtual ~SocialLoginAdapter() = default;

    // Stands before the keys of what the manager stores about the identity.
    virtual std::string Name() const = 0;

    // Lets the player log in to the platform. Afterwards his identity is known, or the log-in has failed.
    virtual void Authorize(int loginType) = 0;
    // Logs out there. A log-in that is under way never answers.
    virtual void CancelAuthorize() = 0;
    virtual bool IsAuthorizedValid() const = 0;
    virtual void RefreshHead() = 0;
    // Empty where nobody is logged in.
    virtual std::string GetSocialLoginID() const = 0;
    virtual void SaveAuthorizeState() = 0;
};

// Stands where there is no platform.
class EmptyAdapter : public SocialLoginAdapter {
public:
    std::string Name() const override { return "EmptyAdapter"; }
    void Authorize(int) override {}
    void CancelAuthorize() override {}
    bool IsAuthorizedValid() const override { return false; }
    void RefreshHead() override {}
    std::string GetSocialLoginID() const override { return ""; }
    void SaveAuthorizeState() override {}
};

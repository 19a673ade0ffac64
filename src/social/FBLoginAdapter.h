// The log-in to the platform behind the role SocialPlatform. It asks there for the player's name and picture, and keeps
// them on the device.
//
// One title has a local mode: unless the operator opens the platform for it, a player who has once logged in goes on
// with the identity that was kept then.
#pragma once

#include <vector>

#include "core/SocialPlatform.h"
#include "core/Stored.h"
#include "social/SocialDatas.h"
#include "social/SocialLoginAdapter.h"

class FBLoginAdapter : public SocialLoginAdapter {
public:
    FBLoginAdapter();

    std::string Name() const override { return "FBLoginAdapter"; }
    void Authorize(int loginType) override;
    void CancelAuthorize() override;
    bool IsAuthorizedValid() const override;
    void RefreshHead() override {}
    std::string GetSocialLoginID() const override;
    void SaveAuthorizeState() override;

    // A token is kept, and its last day hasn't begun.
    static bool HasSocialToken();
    static bool IsTokenTimeOut();

    // The player's friends on the platform who play, too. No answer comes where the platform refuses.
    using FriendsAnswer = engine::Callback<void(const std::vector<SocialUser>& friends)>;
    static void RequestFriendsInsideGame(const FriendsAnswer& answer);
    // Reads the platform's list. What is no friend in it is left out.
    static std::vector<SocialUser> GetFriends(const std::string& text);

    // Whether the title is one that can do without the platform, and does now.
    static bool IsLocal();
    // What the local mode knows: who has logged in last, and that the back end has heard of him since.
    static inline Stored<std::string> LastId{"LastFBID"};
    static inline Stored<bool> IsBoundLocally{"FBLocalLogined"};

private:
    void OnFacebookLogin(const SocialPlatform::LoginResult& result);
    void GetMyInfoCallback(const SocialPlatform::Answer& answer) const;
    void CheckNetwork() const;
};

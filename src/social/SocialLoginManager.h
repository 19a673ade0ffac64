// The player's identity on a social platform, and its binding to his account on the back end. A log-in first asks the
// platform who he is, then waits until the back end's own log-in is over, and binds the two:
//
//     SocialLoginManager::Instance->Login(Tied([this] { ShowName(); }), {});
//
// UISocialLoginConnect shows how it goes.
#pragma once

#include <memory>
#include <string>

#include "cloud/SocialIdentity.h"
#include "core/BackEnd.h"
#include "core/Stored.h"
#include "engine/base/Event.h"
#include "engine/scene/Object.h"
#include "social/SocialLoginAdapter.h"

enum class SocialLoginState : int {
    UnLogin,
    Failed,
    LoginingToSDK,  // the platform asks the player
    LoginingToKii,  // he is known there; the account follows
    Success,
};

class SocialLoginManager : public SocialIdentity, public engine::Living {
public:
    // Null in a run that loads without the back end.
    static inline SocialLoginManager* Instance = nullptr;

    struct SDKUser {
        std::string NickName;
        std::string Id;
        std::string PlatformHeadUrl;  // of the picture; no token is in it
    };

    // A second one throws.
    SocialLoginManager();
    ~SocialLoginManager() override;

    // A log-in has come to its end, but for one that found everything as it should be.
    engine::Event<> OnLoginSuccess;

    // One of the two calls runs in the end. Nothing happens without a platform, while a log-in runs, and after it.
    void Login(engine::Call sucFunc, engine::Call failedFunc, int loginPlatform = StoredPlatform);
    static constexpr int StoredPlatform = -1;

    // Whether there is a platform to log in to.
    bool HasCreatedSocialLoginAdapter() const;
    // The last log-in that was begun has come to its end.
    bool AdapterLoginResult = false;
    // The number that the adapter is given, and the one that is kept from the last log-in.
    int AdapterLoginingType() const { return m_loginPlatform; }
    static int AdapterLoginType();
    void SetLoginPlatform(int platform) { m_loginPlatform = platform; }

    SocialLoginState CurrentLoginState() const { return m_state; }
    const SDKUser& MyInfo() const { return m_myInfo; }

    bool HasLogined() const override;
    std::string GetSocialLoginID() const override { return m_curLoginAdapter->GetSocialLoginID(); }
    std::string Token() const override;
    void CancelSDKLogin() override;
    bool IsBinding() const override { return m_state == SocialLoginState::LoginingToKii; }

    // The adapter tells who the player is, and how far the log-in has come.
    void FillUserData(const std::string& nickName, const std::string& id, const std::string& headUrl);
    void ChangeSDKState(SocialLoginState state);

    // Every fixed step once the game has loaded; and when the game leaves the screen and comes back.
    void Update();
    void OnPause();
    void OnResume();

    // Dresses a button that logs in or out.
    void RefreshLoginBtn(engine::Object button) const;
    void RefreshMyInfo() const { m_curLoginAdapter->RefreshHead(); }

    // The player leaves this device, and the game ends. His progress must have been uploaded.
    void LogOut();
    // The device begins anew, with an account of its own.
    void ResetAccountToNewUser();
    // Shows the title screen. The action runs when it is there.
    void LogOutToLoginUI(engine::Call shown);

private:
    void Enter(SocialLoginState state);
    void LoginToKii();
    void BindToCloudServer();
    void OnBound();
    void OnNotBound();
    void CopyHead() const;
    void OnSuccess();
    void EndRequest(bool hasSucceeded);
    void ForgetPlayer();
    void Fail(const char* event);

    static std::unique_ptr<SocialLoginAdapter> MakeAdapter();
    std::string KeyOf(const char* value) const { return m_curLoginAdapter->Name() + value; }

    const std::unique_ptr<SocialLoginAdapter> m_curLoginAdapter = MakeAdapter();
    SDKUser m_myInfo;
    SocialLoginState m_state = SocialLoginState::UnLogin;
    engine::Call m_loginSucFunc, m_loginFailedFunc;
    int m_loginPlatform = StoredPlatform;
    bool m_needWaittingKii = false;
    double m_curLoginStateStartTime = 0;  // when the wait for the back end began; 0 while nobody waits
    double m_pauseTime = 0;
    Stored<std::string> m_boundId{"SocialBoundId"};  // who has been bound to the account
    // The platform knows the player, but the log-in has ended in between. It goes on once the back end is there.
    bool m_isUnbound = false;
};

// The log-in to a social platform that may refuse, be late or be silent, and the window in which a player takes a name.
#include "anim/AnimComponents.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudRoom.h"
#include "cloud/OnlineGame.h"
#include "economy/PlayerFixture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "engine/scene/TextInput.h"
#include "engine/services/Files.h"
#include "server/Backend.h"
#include "social/FBLoginAdapter.h"
#include "social/SocialLoginManager.h"
#include "social/UIChangeName.h"
#include "ui/WindowFixture.h"

namespace {

// Answers when the test wants it to.
class Platform : public SocialPlatform {
public:
    Platform() { Take(); }
    bool Exists() const override { return true; }
    std::string ApiUrl() const override { return "http://127.0.0.1:1/"; }
    // Nothing is answered here. The callback is kept, so a test can call it when it likes, or copy
    // it and call the copy after the attempt has ended.
    void LogIn(const std::vector<std::string>&, engine::Callback<void(const LoginResult&)> answer) override {
        LoginAnswer = std::move(answer);
    }
    void LogOut() override { Token.reset(); }
    std::optional<AccessToken> CurrentToken() const override { return Token; }
    void Get(const std::string& request, engine::Callback<void(const Answer&)> answer) override {
        // A request that doesn't begin with "me?" gets no answer at all: its callback is dropped.
        if (request.starts_with("me?")) ProfileAnswer = std::move(answer);
    }

    // The player has agreed, and the platform tells who he is.
    void Accept(const std::string& profile) {
        // The token has to be there before the answer, because an answer without error and without
        // token counts as a failed log-in. LoginAnswer must in turn lead to a call of Get(), which
        // fills ProfileAnswer for the line after it.
        Token = AccessToken{"secret", "17"};
        LoginAnswer({});
        ProfileAnswer({.Text = profile});
    }

    std::optional<AccessToken> Token;
    engine::Callback<void(const LoginResult&)> LoginAnswer;
    engine::Callback<void(const Answer&)> ProfileAnswer;
};

class SlowBackEnd : public BackEnd {
public:
    SlowBackEnd() { Take(); }
    KiiLoginState CurrLoginState() const override { return State; }
    // As long as this stays Logining, the back end's half of the log-in doesn't come to an end, so
    // a test can hold the manager there until its time runs out.
    KiiLoginState State = KiiLoginState::Logining;
};

class SocialLoginTest : public WindowTest {
protected:
    SocialLoginTest() {
        RegisterCloudParts();
        RegisterAnimComponents();
        engine::Localization::Load(
            "English", engine::Files::ReadExisting(engine::InProject("assets/config/En_Config/Localization.txt")));
        engine::Localization::SetLanguage("English");
    }

    void Begin() {
        Social.Login(engine::Free([this] { ++Successes; }), engine::Free([this] { ++Failures; }));
    }

    // Members are built in this order and destroyed in reverse, so the platform and the back end
    // exist before Social and outlive it.
    TestProfile Player;
    Platform People;
    SlowBackEnd Server;
    SocialLoginManager Social;
    int Successes = 0, Failures = 0;
};

}  // namespace

TEST_F(SocialLoginTest, WhoeverIsNotKnownThereCanTryAgain) {
    // Five ways to end without a known player: cancelled, an error, no token, a profile that is no
    // JSON, and JSON that is a list instead of an object. The case without a token must stand
    // before those with Accept(), which leaves a token on the shared platform.
    const std::function<void()> ends[] = {
        [&] { People.LoginAnswer({.IsCancelled = true}); },
        [&] { People.LoginAnswer({.Error = "no network"}); },
        [&] { People.LoginAnswer({}); },  // without a token
        [&] { People.Accept("nonsense"); },
        [&] { People.Accept("[17]"); },
    };
    for (const auto& end : ends) {
        Failures = 0;
        // All rounds use the same manager, so each one also shows that a new attempt can start
        // from Failed. The failure callback must come once per attempt.
        Begin();
        EXPECT_EQ(Social.CurrentLoginState(), SocialLoginState::LoginingToSDK);
        end();
        EXPECT_EQ(Social.CurrentLoginState(), SocialLoginState::Failed);
        EXPECT_EQ(Failures, 1);
        EXPECT_FALSE(Social.HasLogined());
    }
}

TEST_F(SocialLoginTest, AnAnswerAfterTheEndLogsNobodyIn) {
    Begin();
    // The copy stands for an answer that is still on its way when the attempt ends. A token is
    // present when it arrives, so it is the manager's state that must make it ignore the answer.
    // The empty ProfileAnswer shows that no profile was asked for.
    const auto late = People.LoginAnswer;
    Social.ChangeSDKState(SocialLoginState::Failed);
    People.Token = SocialPlatform::AccessToken{"secret", "17"};
    late({});
    EXPECT_FALSE(People.ProfileAnswer);
    EXPECT_EQ(Social.CurrentLoginState(), SocialLoginState::Failed);
}

TEST_F(SocialLoginTest, TheBackEndHasFortySecondsOfPlay) {
    // The clock moves in steps of 0.1 s, but the manager looks at it once, after the last step.
    const auto pass = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.1) engine::Time::Advance(0.1);
        Social.Update();
    };
    Begin();
    People.Accept("{}");
    // An empty object is a valid profile, unlike the list "[17]" above; the missing name is
    // replaced by a default.
    EXPECT_EQ(Social.MyInfo().NickName, "Anon FB Player");
    pass(30);
    Social.OnPause();
    // These 30 s pass during the pause and must not count. Play adds up to 30 + 9 = 39 s at the
    // first check, which is within the forty, and to 41 s at the second. With the pause counted,
    // the first check would already stand at 69 s.
    for (int i = 0; i < 300; ++i) engine::Time::Advance(0.1);
    Social.OnResume();
    pass(9);
    EXPECT_EQ(Social.CurrentLoginState(), SocialLoginState::LoginingToKii);
    pass(2);
    EXPECT_EQ(Social.CurrentLoginState(), SocialLoginState::Failed);
    EXPECT_EQ(Failures, 1);
}

TEST_F(SocialLoginTest, ATokenEndsADayEarly) {
    People.Token = SocialPlatform::AccessToken{"secret", "17"};
    // The adapter that saves is gone at the end of this statement, so what HasSocialToken() finds
    // later has to be stored outside of it.
    FBLoginAdapter().SaveAuthorizeState();
    constexpr double Hour = 3600;
    // The first check comes at 44 days less an hour, the second at 44 days and an hour; the saved
    // token has to expire between them.
    Player.Pass(44 * 24 * Hour - Hour);
    EXPECT_TRUE(FBLoginAdapter::HasSocialToken());
    Player.Pass(2 * Hour);
    EXPECT_FALSE(FBLoginAdapter::HasSocialToken());
}

TEST_F(SocialLoginTest, FriendsAreReadAsFarAsTheyCanBe) {
    // Empty text, a list as the root, an object without "data" and a "data" that is no list all
    // give no friends instead of an error. Of the three entries in the last text two are kept, and
    // the numeric id 5 is read as the text "5".
    const std::pair<const char*, size_t> lists[] = {
        {"", 0},
        {"[]", 0},
        {"{}", 0},
        {R"({"data": {}})", 0},
        {R"({"data": [{"id": 5, "name": "Ben"}, 7, {"picture": [1]}]})", 2}};
    for (const auto& [text, count] : lists) EXPECT_EQ(FBLoginAdapter::GetFriends(text).size(), count) << text;
    const std::vector<SocialUser> friends = FBLoginAdapter::GetFriends(lists[4].first);
    EXPECT_EQ(friends[0].Id, "5");
    EXPECT_EQ(friends[0].Name, "Ben");
}

TEST_F(SocialLoginTest, ANameIsTakenOnceItIsAllowed) {
    // The environment is shared by all tests, so the flag is put back at the end.
    GameEnviroment::Instance().OffLineMode = true;
    CloudLoginManager login;
    int changes = 0;
    // Tells whether the name was accepted by looking at whether the window has left the pop-ups
    // after OK. A refused name leaves it open, so it is closed by hand here; otherwise the next
    // call would start with a window that is still up.
    const auto submit = [&](const std::string& name, UIChangeName::Wanted wanted = UIChangeName::Wanted::OwnName) {
        UIChangeName::ShowChangeNameUI("Who are you?", engine::Free([&] { ++changes; }), wanted);
        Play(1);
        auto& window = *Windows->GetUIWindow<UIChangeName>();
        window.mUIObject.Get<engine::TextInput>("NameTxt")->SetText(name);
        window.mUIObject.Get<engine::Button>("OKBtn")->Click();
        const bool isTaken = !window.IsPopUp();
        if (!isTaken) window.Close();
        Play(1);
        return isTaken;
    };
    // Refused are three letters, blanks alone, reserved names in any mix of case, a swear word
    // inside another word, and the beginning "User".
    for (const char* name : {"Ann", "    ", "ADMIN", "Administrator", "Anonymous User", "aFuCkb", "UserAnna",
                             "At least 4 letters, please:"})
        EXPECT_FALSE(submit(name)) << name;
    EXPECT_EQ(changes, 0);
    // The first name begins with a refused word and still passes; the last has exactly four
    // letters, though more bytes.
    for (const char* name : {"admin2", "Zoë K", "林小雨雨"}) {
        EXPECT_TRUE(submit(name)) << name;
        EXPECT_EQ(LocalUser::Current.DisplayName.Get(), name);
    }
    // With AnyName a name beginning with "User" is enough, while OwnName refused "UserAnna". It
    // brings the count of changes to 3 + 1 = 4.
    EXPECT_TRUE(submit("User4711", UIChangeName::Wanted::AnyName)) << "enough for the challenge";
    EXPECT_EQ(changes, 4);
    GameEnviroment::Instance().OffLineMode = false;
}

TEST(AccountResetTest, OnlyWhatIsTheDevicesStays) {
    Backend server;
    OnlineGame game(server.Address());
    SocialLoginManager social;
    LocalUser& user = LocalUser::Current;
    user.StageAvailableCount = 8;
    user.Coins = 30;
    ASSERT_TRUE(game.LogIn());
    user.GameStatistics->TotalUseHeart = 5;

    // Progress and statistics return to their starting values and the coins stay. The login
    // manager was logged in before, so Logining afterwards means that a new log-in has begun.
    social.ResetAccountToNewUser();
    EXPECT_EQ(user.StageAvailableCount, 1);
    EXPECT_EQ(user.GameStatistics->TotalUseHeart, 0);
    EXPECT_EQ(user.Coins, 30);
    EXPECT_EQ(game.login->CurrLoginState(), KiiLoginState::Logining);
}

// Players' pictures on the widgets that show them.
#include "cloud/CloudRoom.h"
#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/BaseApplication.h"
#include "economy/PlayerFixture.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "server/Backend.h"
#include "ui/WindowFixture.h"

namespace {

class HeadPicturesTest : public WindowTest {
protected:
    HeadPicturesTest() {
        engine::Files::SetProfile(m_folder.Path());
        RegisterCloudParts();
    }
    ~HeadPicturesTest() override { HeadPictures::Forget(true); }

    static engine::Ref<SocialHeadTexture> MakeHead() {
        return engine::Templates::Instantiate("Parts/Head").Get<SocialHeadTexture>();
    }
    // What is seen on it.
    static std::string On(const engine::Ref<SocialHeadTexture>& head) {
        if (head->LoadingImg->Owner().IsActive()) return "loading";
        return head->Head->Owner().IsActive() ? "picture" : head->BeforeLoadingImg->SpriteName();
    }
    static void Wait() {
        ASSERT_TRUE(engine::Http::Wait(10));
        engine::Http::Pump();
        engine::Jobs::Wait(10);
        engine::Jobs::Pump();
        BaseApplication::RunCompletions();
    }

    TestProfile Player;
    Backend Server;

private:
    engine::TemporaryFolder m_folder;
};

}  // namespace

TEST_F(HeadPicturesTest, AHeadIsANumberOrASprite) {
    const auto head = MakeHead();
    LocalUser::Current.LocalHead = "3";
    const std::pair<const char*, const char*> heads[] = {
        {"5", "Head5"}, {"0", "Head1"}, {"-3", "Head1"}, {"05", "Head05"}, {"Item_Coins", "Item_Coins"}, {"", "Head3"}};
    for (const auto& [text, sprite] : heads) {
        head->TryDisplayHead(text);
        EXPECT_EQ(On(head), sprite) << text;
    }
}

TEST_F(HeadPicturesTest, EveryoneWhoStillWantsItGetsThePicture) {
    const Backend::Player nobody{Server.Address(), "", ""};
    const std::string id = nobody.Ask("POST", "/v4.0/login", {{"person", "ann"}}).Body["id"];
    const std::string picture = Server.Address() + "/v4.0/" + id + "/picture", missing = Server.Address() + "/nobody";
    const auto first = MakeHead(), second = MakeHead(), closed = MakeHead(), reused = MakeHead(), failed = MakeHead();
    for (const auto& head : {closed, first, second, reused}) head->TryDisplayHead(picture);
    failed->TryDisplayHead(missing);
    EXPECT_EQ(On(second), "loading");
    closed->Owner().DestroyNow();
    reused->TryDisplayHead("2");
    Wait();
    EXPECT_EQ(On(first), "picture");
    EXPECT_EQ(On(second), "picture");
    EXPECT_EQ(On(reused), "Head2");
    EXPECT_EQ(On(failed), "Head1");
    reused->TryDisplayHead(picture);
    EXPECT_EQ(On(reused), "picture");
}

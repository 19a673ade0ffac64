// What the game asks and learns outside the reach of scripts.
#include "core/Attribution.h"
#include "core/ZipHelper.h"
#include "economy/ShopWindowFixture.h"
#include "engine/scene/Localization.h"
#include "engine/services/Device.h"
#include "map/MapOffers.h"
#include "notices/InstallTracker.h"
#include "notices/NoticesRoom.h"
#include "notices/UINewVersion.h"
#include "ui/MapPopManager.h"

namespace {

class QuestionsTest : public ShopWindowTest {
protected:
    ~QuestionsTest() override {
        MapPopManager::ClearMapPopWindow();
        GameEnviroment::Instance() = {};
    }

    // Opens it where it is due; answers whether it was.
    bool IsOffered() {
        MapOffers::PopNewVersion();
        UIWindow* window = MapPopManager::GetMapPopWindow();
        if (window != nullptr) window->ShowWindow();
        return window != nullptr;
    }

    const std::unique_ptr<Room> m_notices = StartNotices();
};

}  // namespace

TEST_F(QuestionsTest, ANewVersionIsOfferedOnceADayUnlessItIsNeeded) {
    engine::Localization::Load("English", "VersionCompare = from {0} to {1}");
    engine::Localization::SetLanguage("English");
    GameEnviroment& build = GameEnviroment::Instance();
    build.clientVersionNumber = 1203;
    DB::SetString("NewVersion", "1203");
    EXPECT_FALSE(IsOffered());
    DB::SetString("NewVersion", "1210");
    DB::SetString("NewVersionContents", ZipHelper::GZipCompressString("New sweets!"));
    DB::SetString("NewVersionUrl", "https://example.org/new");
    ASSERT_TRUE(IsOffered());
    EXPECT_EQ(TextOf<UINewVersion>("MessageLabel"), "New sweets!");
    EXPECT_EQ(TextOf<UINewVersion>("VersionLabel"), "from 1.2.0.3 to 1.2.1.0");
    EXPECT_TRUE(IsSeen<UINewVersion>("CancelBtn"));
    Tap<UINewVersion>("OKBtn");
    EXPECT_EQ(engine::Device::LastOpenedAddress(), "https://example.org/new");
    Play(2);
    EXPECT_FALSE(IsOffered());
    Pass(24 * 3600);
    EXPECT_TRUE(IsOffered());
    Tap<UINewVersion>("CancelBtn");
    Play(2);

    DB::SetInt("ForceUpdate", 1);
    ASSERT_TRUE(IsOffered());
    EXPECT_FALSE(IsSeen<UINewVersion>("CancelBtn"));
}

TEST_F(QuestionsTest, TheFirstReferrerNamesTheCampaign) {
    InstallTracker::TrackCallback("utm_source=friend&utm_campaign=spring");
    EXPECT_FALSE(DB::HasKey("organic"));
    EXPECT_EQ(DB::GetString("hestor_user_campaign"), "spring");
    InstallTracker::TrackCallback("utm_source=google-play&utm_medium=organic&utm_campaign=autumn");
    EXPECT_EQ(DB::GetInt("organic"), 1);
    EXPECT_EQ(DB::GetString("hestor_user_campaign"), "spring");
    // The back end knows better.
    Attribution::Organic = 0;
    InstallTracker::TrackCallback("utm_source=google-play&utm_medium=organic");
    EXPECT_EQ(DB::GetInt("organic"), 0);
}

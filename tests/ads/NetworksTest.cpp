// Which network serves an ad, when it is loaded, and what a video pays.
#include "ads/HestorAdapter.h"
#include "economy/PlayerFixture.h"
#include "engine/app/MainLoop.h"
#include "ui/WindowFixture.h"

namespace {

// An ad layer that notes what it is asked, and tells what the test wants.
class Layer : public AdLayer {
public:
    Layer() { Take(); }
    bool Exists() const override { return true; }
    void Init(const std::string& networks) override { Networks = networks; }
    void LoadVideo(const std::string& network, const std::string& id) override { Loads.push_back(network + id); }
    void ShowRewardVideo(const std::string& network, const std::string& id) override { Shown = network + id; }
    // Every name but "global" gets the same answer, so all placements share one setting.
    std::optional<std::string> getAbtConfig(const std::string& name) override {
        return name == "global" ? Global : Placement;
    }

    // One show is the limit here; a test that needs more replaces the text before it loads.
    std::string Global = "{}", Placement = R"({"open": 1, "maxTimes": 1, "number": 7})";
    std::string Networks, Shown;
    std::vector<std::string> Loads;
};

class AdNetworksTest : public PlayerFixture, public TestWindows {
protected:
    // The clocks and the two networks are set before the adapter is made, so that it starts with
    // them. Only the first network sets openRule.
    AdNetworksTest() {
        engine::Time::SetSource({[this] { return Now; }, [] { return engine::TimeSpan(); }, [this] { return Clock; }});
        GameEnviroment& build = GameEnviroment::Instance();
        build.AdsPlatform = {{.platform = AdPlatform::caldrix, .videoIds = {"One"}, .openRule = true},
                             {.platform = AdPlatform::admob, .videoIds = {"Two"}}};
        Ads.emplace();
        Ads->Take();
        Ads->Init();
    }
    // The adapter goes first, while the build it was made for is still set. The build's settings
    // and the main loop outlive the test, so they are put back for the next one.
    ~AdNetworksTest() override {
        Ads.reset();
        GameEnviroment::Instance() = {};
        engine::MainLoop::Reset();
    }

    // The machine's clock and the game's, which stands under an ad.
    void Wait(double seconds) {
        Clock += seconds;
        Pass(seconds);
    }
    void Tell(const std::string& message) {
        AdLayer::AdCallback(message);
        // What the standstill would do.
        engine::MainLoop::StandsStill() ? engine::MainLoop::RunFrame(Frame) : Ads->Update();
        Ads->Update();
    }
    // Brings both networks to the state in which a video can be played, which most tests start
    // from.
    void Load() {
        for (const char* network : {"caldrix|10000", "admob|10000"}) AdLayer::InitCallback(network);
        Tell("caldrix|2|10002|One");
        Tell("admob|2|10002|Two");
    }
    // Plays one video from start to end and returns how often its reward ran. The network and id
    // must be those that the adapter will choose, since the messages are sent in their name.
    int Watch(const std::string& network, const std::string& id, double seconds, bool isRewarded) {
        int paid = 0;
        Ads->ShowVideo(engine::Free([&paid] { ++paid; }));
        Tell(network + "|2|10004|" + id);
        Wait(seconds);
        if (isRewarded) Tell(network + "|2|10007|" + id);
        Tell(network + "|2|10005|" + id);
        return paid;
    }

    double Clock = 100;
    Layer Sdk;
    std::optional<HestorAdapter> Ads;
};

}  // namespace

TEST_F(AdNetworksTest, TheFirstThatIsLoadedAndAllowedIsShown) {
    // The first entry of the list must be the first network of the build, so the order is kept.
    EXPECT_EQ(Sdk.Networks.find("\"sdk\":\"caldrix\""), Sdk.Networks.find("\"sdk\":"));
    EXPECT_EQ(Sdk.Networks.find(GlobalVars::GetDeviceId()), std::string::npos) << "the account's name stays here";
    EXPECT_FALSE(Ads->CanPlayVideo());
    Load();
    EXPECT_TRUE(Ads->CanPlayVideo());
    // The network with openRule reads 7 from the placement's setting; the other gets the 5 that
    // was passed in as the default.
    EXPECT_EQ(Ads->GetAdData("One", "5", "number"), "7");
    EXPECT_EQ(Ads->GetAdData("Two", "5", "number"), "5");

    EXPECT_EQ(Watch("caldrix", "One", 20, false), 1);
    EXPECT_EQ(Sdk.Shown, "caldrixOne");
    // One is loaded again, so only its used-up limit of one show can be the reason that Two comes
    // next.
    Tell("caldrix|2|10002|One");
    EXPECT_EQ(Watch("admob", "Two", 20, false), 1) << "one a day is allowed there";
    EXPECT_EQ(Sdk.Shown, "admobTwo");
}

TEST_F(AdNetworksTest, ANetworksFirstShowOfADayCountsToo) {
    // The smaller limit decides: 2 from the global setting against 9 from the placement's. One is
    // shown twice and Two third; if the first show didn't count, One would come a third time.
    Sdk.Global = R"({"maxTimes": 2})";
    Sdk.Placement = R"({"open": 1, "maxTimes": 9})";
    Load();
    for (const char* shown : {"caldrixOne", "caldrixOne", "admobTwo"}) {
        Ads->ShowVideo({});
        EXPECT_EQ(Sdk.Shown, shown);
        Wait(20);
        Tell(Sdk.Shown == "admobTwo" ? "admob|2|10005|Two" : "caldrix|2|10005|One");
        // Loads One after each show, so that a missing video can't be what brings Two.
        Tell("caldrix|2|10002|One");
    }
}

TEST_F(AdNetworksTest, AVideoPaysOnceForItsTimeOrItsReward) {
    Load();
    // 14 s without a reward message pay nothing, while the 20 s of the first test do. With the
    // message, 5 s are enough.
    EXPECT_EQ(Watch("caldrix", "One", 14, false), 0);
    EXPECT_EQ(Watch("admob", "Two", 5, true), 1);
    Tell("admob|2|10002|Two");
    EXPECT_EQ(Watch("admob", "Two", 3, false), 0) << "the last reward is settled";
    // Both messages come while no video is running, and must not leave the game standing still.
    Tell("admob|2|10007|Two");
    Tell("admob|2|10005|Two");
    EXPECT_FALSE(engine::MainLoop::StandsStill());
}

TEST_F(AdNetworksTest, WithoutAConnectionNothingIsAskedAllTheTime) {
    Load();
    Tell("caldrix|2|10006|One");
    Tell("admob|2|10006|Two");
    // Forgets the loads so far, so that the counts below hold only what follows the first errors.
    Sdk.Loads.clear();
    // Asks once, lets both networks fail again, and returns the loads since the clearing, added
    // up.
    const auto ask = [this] {
        EXPECT_FALSE(Ads->CanPlayVideo());
        Tell("caldrix|2|10006|One");
        Tell("admob|2|10006|Two");
        return Sdk.Loads.size();
    };
    // The sum is 2 after the first round, one load for each network. It stays 2 after the next, as
    // nothing new is loaded, and reaches 4 once 31 s have passed.
    EXPECT_EQ(ask(), 2u) << "the first error may have been an accident";
    EXPECT_EQ(ask(), 2u);
    Wait(31);
    EXPECT_EQ(ask(), 4u);
}

TEST_F(AdNetworksTest, NonsenseChangesNothing) {
    Load();
    // Among these are an empty text, one cut short, networks that the build lacks, and a letter in
    // place of a number. The last is well formed, but comes while no video is running.
    for (const char* text : {"", "admob", "nobody|2|10002|Two", "vungle|2|10005|Two", "admob|x|10002|Two",
                             "admob|9|10002|Two", "admob|2|10005|Two"})
        Tell(text);
    AdLayer::InitCallback("vungle|10000");
    Ads->Update();
    EXPECT_TRUE(Ads->CanPlayVideo());
}

// A clock that was set wrong must not forbid ads until that day has come.
TEST_F(AdNetworksTest, AShowThatLiesFarAheadIsForgotten) {
    const engine::DateTime today = Now;
    Load();
    // The show is noted 400 days ahead, then the clock goes back. If that show still counted, the
    // limit of one would keep One from being played.
    Now = today.AddSeconds(400.0 * 86400);
    Watch("caldrix", "One", 20, false);
    Now = today;
    Tell("caldrix|2|10002|One");
    // Takes Two out, so that only One can make the answer true.
    Tell("admob|2|10006|Two");
    EXPECT_TRUE(Ads->CanPlayVideo());
}

TEST_F(AdNetworksTest, WhoeverHasPaidSeesNoFullScreenAd) {
    PaymentManager::PurchaseInTotal = 4.99f;
    Ads->SetHasBuyRemoveAds(true);
    EXPECT_EQ(LocalUser::Current.RemoveADS, 1);
    EXPECT_FALSE(Ads->ShowInsertAD(true, ""));
    // A refused ad leaves no time behind, as if it had never been asked for.
    EXPECT_EQ(Ads->LastTime, 0);
    Ads->SetHasBuyRemoveAds(false);
    EXPECT_EQ(LocalUser::Current.RemoveADS, 1) << "it stays his";
    NoAds none;
    // Cleared first, so that the 1 below can only come from the adapter without ads, which must
    // store the purchase too.
    LocalUser::Current.RemoveADS = 0;
    none.SetHasBuyRemoveAds(true);
    EXPECT_EQ(LocalUser::Current.RemoveADS, 1) << "for a build that has ads";
    EXPECT_TRUE(none.HasBuyRemoveAds());
}

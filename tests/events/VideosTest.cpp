// What videos bring in the windows of the events.
#include "anim/AgileManager.h"
#include "core/CountDownManager.h"
#include "core/GameObjectPool.h"
#include "economy/PlayerFixture.h"
#include "engine/scene/Button.h"
#include "events/ActivityManager.h"
#include "events/ChasingManager.h"
#include "events/CollectionManager.h"
#include "events/UIActivityDraw.h"
#include "events/UIChasingReward.h"
#include "events/UICollectionReward.h"
#include "play/Stages.h"
#include "rewards/Videos.h"
#include "ui/WindowFixture.h"

namespace {

class EventVideosTest : public PlayerFixture, public TestWindows {
protected:
    // The switches are on before a test creates a manager, and the player has come far enough for
    // stage 12 to be chosen.
    EventVideosTest() {
        AgileManager::Init();
        GameEnviroment& build = GameEnviroment::Instance();
        build.OffLineMode = build.OpenCollection = build.OpenChasing = true;
        CapsConfig::TotalStageCount = 60;
        LocalUser::Current.StageAvailableCount = 12;
    }
    // This body runs before the members and the windows of the base class are destroyed, so the
    // animations and the pool are emptied while those still exist.
    ~EventVideosTest() override {
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        GameEnviroment::Instance() = {};
    }

    // Clicks and then lets time go by frame by frame, moving both the screen and the animations,
    // so that what the click sets off is over before the test looks.
    void Press(UIWindow& window, const char* button, double seconds = 2) {
        window.GetChildComponent<engine::Button>(button)->Click();
        for (double time = 0; time < seconds; time += Frame) {
            Play(Frame);
            AgileManager::Update();
        }
    }
    static bool IsSeen(UIWindow& window, const char* object) { return window.mUIObject.Find(object).IsActive(); }
    static int Coins() { return LocalUser::Current.Coins; }

    CountDownManager CountDowns;
    Videos Ads;
};

}  // namespace

TEST_F(EventVideosTest, ATierComesOnceMore) {
    Now = engine::DateTime::From(2026, 12, 26, 10);
    DB::SetInt("Key_Collect_Count", 0);
    CollectionManager& collection = BaseManager::Create<CollectionManager>();
    Stages road;
    road.Choose(12);
    // The pieces of a round are gathered apart first. AddCollectCount then adds the 95 to the
    // stored count, which reaches a reward.
    for (int i = 0; i < 95; ++i) collection.AddTempCollect(collection.CollectColor()[0]);
    collection.AddCollectCount();
    auto& window = *Windows->GetUIWindow<UICollectionReward>();
    window.PopUp(false);
    // True means that the window has taken the key for itself and stays open.
    EXPECT_TRUE(window.OnBackKey()) << "the reward has to be taken";
    EXPECT_FALSE(IsSeen(window, "ButtonClaimDouble"));
    Press(window, "ButtonClaim");
    EXPECT_EQ(Coins(), 20);
    // The button for the video appears after the reward has been claimed, and brings the same 20
    // coins again, 40 in all.
    ASSERT_TRUE(IsSeen(window, "ButtonClaimDouble"));
    Press(window, "ButtonClaimDouble");
    EXPECT_EQ(Coins(), 40);
    EXPECT_FALSE(window.Visible());
    EXPECT_FALSE(collection.CheckRewardState());
}

TEST_F(EventVideosTest, TheChestHasABonusBeforeOrAfterIt) {
    // The chest holds 30 coins and the video brings 10. Either may come first, the sum is 40, and
    // the window stays until both are done.
    for (const bool isFirst : {true, false}) {
        LocalUser::Current.Coins = 0;
        DB::SetInt("Key_User_Chasing_State", 3);
        // The state was written straight to the store, so stored values have to be read again
        // before the manager is created.
        StoredValue::ReadAnew();
        BaseManager::Create<ChasingManager>();
        auto& window = *Windows->GetUIWindow<UIChasingReward>();
        window.PopUp(false);
        Press(window, isFirst ? "ButtonClaimDouble" : "ButtonClaim");
        EXPECT_EQ(Coins(), isFirst ? 10 : 30);
        EXPECT_TRUE(window.Visible());
        Press(window, isFirst ? "ButtonClaim" : "ButtonClaimDouble");
        EXPECT_EQ(Coins(), 40);
        EXPECT_FALSE(window.Visible());
    }
}

TEST_F(EventVideosTest, TheWheelTurnsOnceAnHour) {
    CountDowns.Load();
    GameEnviroment::Instance().AdsPlatform.emplace_back();
    BaseManager::Create<ActivityManager>();
    auto& window = *Windows->GetUIWindow<UIActivityDraw>();
    window.PopUp(false);
    // Seven seconds leave time for the video and the turn of the wheel, after which the prize can
    // be taken.
    Press(window, "WatchBtn", 7);
    EXPECT_EQ(Ads.Watched, 1);
    ASSERT_TRUE(IsSeen(window, "GetBtn"));
    Press(window, "GetBtn", 3);
    EXPECT_FALSE(UIActivityDraw::CanWatchVideo());
    // One second more than the hour, so that the wait is surely over.
    Pass(3601);
    EXPECT_TRUE(UIActivityDraw::CanWatchVideo());
}

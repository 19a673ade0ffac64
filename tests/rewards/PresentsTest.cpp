// The presents of the road, with videos that bring them once more.
#include "anim/AgileManager.h"
#include "core/GameObjectPool.h"
#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "economy/RewardGranter.h"
#include "leveldata/CustomConfig.h"
#include "rewards/PiggyManager.h"
#include "rewards/UIDailyRewards.h"
#include "rewards/UIDevilRewards.h"
#include "rewards/UIGiftGuide.h"
#include "rewards/UIPiggyBreak.h"
#include "rewards/Videos.h"
#include "ui/HudManager.h"
#include "ui/WindowFixture.h"

namespace {

class PresentsTest : public PlayerFixture, public TestWindows {
protected:
    PresentsTest() {
        AgileManager::Init();
        GameEnviroment::Instance().OpenGiftGuide = GameEnviroment::Instance().OpenPiggy = true;
        LocalUser::Current.FinishedStageCount = 4;
    }
    ~PresentsTest() override {
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        GameEnviroment::Instance() = {};
    }

    // Until everything has flown.
    void Wait() {
        for (double time = 0; time < 4; time += Frame) {
            Play(Frame);
            AgileManager::Update();
        }
    }
    void Press(UIWindow& window, const char* button) {
        window.GetChildComponent<engine::Button>(button)->Click();
        Wait();
    }
    static bool IsSeen(UIWindow& window, const char* object) { return window.mUIObject.Find(object).IsActive(); }
    int Hammers() { return Items().GetItemCount(PurchasedItem::ItemInGame_Hammer); }
    static int Coins() { return LocalUser::Current.Coins; }

    Videos Ads;
};

}  // namespace

TEST_F(PresentsTest, TheRewardOfAHardStageFliesAndComesOnceMoreForAVideo) {
    int over = 0;
    const int before = HudManager::Current().HeldBack(HudFlyEffect::Gold);
    auto& window = *Windows->GetUIWindow<UIDevilRewards>();
    const GameRewards rewards = CapsConfig::TranslateStrToRewards("gold:15,item:5-1");
    window.SetRewards(RewardGranter::Grant(rewards, "HardLevel"), engine::Free([&] { ++over; }));
    EXPECT_EQ(Coins(), 15);
    EXPECT_EQ(HudManager::Current().HeldBack(HudFlyEffect::Gold), before + 15);
    window.PopUp(false);
    EXPECT_TRUE(window.OnBackKey());
    EXPECT_EQ(over, 0) << "the reward has to fly first";
    Press(window, "NextLevelBtn");
    EXPECT_EQ(HudManager::Current().HeldBack(HudFlyEffect::Gold), before);
    ASSERT_TRUE(IsSeen(window, "DoubleBtn"));
    Press(window, "DoubleBtn");
    EXPECT_EQ(Coins(), 30);
    EXPECT_EQ(Hammers(), 2);
    EXPECT_EQ(over, 1);
}

TEST_F(PresentsTest, ADayWithoutAGoodRewardPaysAsTheGameHasIt) {
    TestTexts backEnd;
    GameEnviroment::Instance().OffLineMode = true;
    for (const char* sent : {"1 gold:x\n2 gold:5\n", "0 gold:5\n", "1\n"}) {
        backEnd.Texts["DailyRewards"] = sent;
        LocalUser::Current.Coins = 0;
        Pass(2 * 86400);
        auto& window = *Windows->GetUIWindow<UIDailyRewards>();
        window.PopUp(false);
        Press(window, "OKBtn");
        EXPECT_EQ(Coins(), 20) << sent;
        UIWindow::ClosePopUp();
        Wait();
        Windows->DestroyWindow(&window);
    }
}

TEST_F(PresentsTest, AVideoOverMidnightPaysForTheDayOnWhichItBegan) {
    GameEnviroment::Instance().OffLineMode = true;
    Ads.Meanwhile = [this] { Pass(60); };
    Now = engine::DateTime::From(2026, 12, 22, 23, 59, 30);
    auto& window = *Windows->GetUIWindow<UIDailyRewards>();
    const auto open = [&] {
        UIWindow::ClosePopUp();
        Wait();
        window.PopUp(false);
    };
    open();
    Press(window, "OKBtn");
    open();
    Press(window, "WatchVideo");
    EXPECT_EQ(Coins(), 20 + 40);
    int count = 0;
    EXPECT_TRUE(LocalUser::Current.CanGetDailyReward(count)) << "the new day is still to be had";
}

TEST_F(PresentsTest, ATapAfterMidnightGivesWhatTheWindowShows) {
    GameEnviroment::Instance().OffLineMode = true;
    LocalUser::Current.DailyRewardedDay = 11;
    LocalUser::Current.DailyGetRewardDay = 261222;
    Now = engine::DateTime::From(2026, 12, 23, 23, 59, 30);
    auto& window = *Windows->GetUIWindow<UIDailyRewards>();
    window.PopUp(false);
    Wait();
    Pass(60);
    Press(window, "OKBtn");
    EXPECT_EQ(Coins(), 50) << "the sixth day's";
    // The new day's waits behind it.
    UIWindow::ClosePopUp();
    Wait();
    ASSERT_TRUE(window.IsPopUp());
    Press(window, "OKBtn");
    EXPECT_EQ(LocalUser::Current.DailyRewardedDay, 13);
    // One that was taken before is only closed.
    UIWindow::ClosePopUp();
    Wait();
    EXPECT_FALSE(window.IsPopUp());
    window.PopUp(false);
    Wait();
    Pass(86400);
    Press(window, "OKBtn");
    EXPECT_EQ(LocalUser::Current.DailyRewardedDay, 13);
    EXPECT_FALSE(window.Visible());
}

TEST_F(PresentsTest, ABoxGivesItsHalfTwice) {
    CustomConfig::GuideRewards = {CapsConfig::TranslateStrToRewards("gold:25,item:5-2")};
    auto& guide = *Windows->GetUIWindow<UIGiftGuide>();
    guide.ShowWindow();
    Wait();
    ASSERT_TRUE(IsSeen(guide, "BoxBoard"));
    Press(guide, "BackroundBox");
    Press(guide, "BtOK");
    EXPECT_EQ(Coins(), 12);
    ASSERT_TRUE(IsSeen(guide, "BtVideo"));
    Press(guide, "BtVideo");
    EXPECT_EQ(Coins(), 24);
    EXPECT_EQ(Hammers(), 2);
    EXPECT_FALSE(guide.Visible());
    EXPECT_FALSE(UIGiftGuide::NeedGetReward());
}

TEST_F(PresentsTest, NoBoxComesIntoAWindowThatCloses) {
    auto& guide = *Windows->GetUIWindow<UIGiftGuide>();
    guide.ShowWindow();
    Play(Frame);
    guide.HideWindow(true);
    Wait();
    EXPECT_FALSE(IsSeen(guide, "Center"));
}

TEST_F(PresentsTest, TheFirstPiggyBankOpensAfterAVideo) {
    PiggyManager& piggy = BaseManager::Create<PiggyManager>();
    piggy.IsCanOpenPiggy();
    piggy.AddStars(10);
    auto& window = *Windows->GetUIWindow<UIPiggyBreak>();
    window.PopUp(false);
    Press(window, "OpenBtn");
    EXPECT_EQ(Ads.Watched, 1);
    EXPECT_EQ(Coins(), 40);
    EXPECT_EQ(Hammers(), 1);
    EXPECT_EQ(piggy.CurrType, PiggyType::Level1);
    EXPECT_FALSE(window.Visible());
}

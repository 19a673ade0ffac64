/*
 * Drives the heart, purchase, bag and unlock windows the way a player does: a test sets hearts,
 * coins and items, opens a window, taps buttons by name and then reads labels and the account. Two
 * kinds of time are at work: Pass moves the clock that hearts come back by, while Play lets the
 * windows run and finish their movements. TestStore and Stages take the place of the receivers
 * behind these windows, so a test can see which store tab or stage was asked for.
 */
#include "core/StoreFront.h"
#include "economy/EconomyEvents.h"
#include "economy/ShopWindowFixture.h"
#include "economy/UIBaggage.h"
#include "economy/UIGetItem.h"
#include "economy/UINoMoreHearts.h"
#include "economy/UIStore.h"
#include "economy/UIUnlockItem.h"
#include "ui/UIMessageBox.h"

namespace {

using enum PurchasedItem;
using HeartWindowsTest = ShopWindowTest;

// Take in the constructor makes this object the store that the windows reach, so it has to exist
// before the tap that finds too few coins. NONE shows that no tab was asked for yet.
struct TestStore : StoreFront {
    TestStore() { Take(); }
    void PopUp(StoreTab tab, bool, const std::string&) override { OpenedTab = tab; }

    StoreTab OpenedTab = StoreTab::NONE;
};

// Writes down which stages are asked for.
struct Stages : engine::Living {
    Stages() {
        // The handler captures this, so it must not be called once the object is gone; Tied binds
        // it to the object's life.
        EconomyEvents::StageWanted.Add(Tied([this](int stage) { Wanted.push_back(stage); }));
    }
    std::vector<int> Wanted;
};

}  // namespace

TEST_F(HeartWindowsTest, AHeartIsBoughtUsedAndPlayed) {
    const Stages stages;
    SetCoins(100);
    for (int i = 0; i < 5; ++i) HeartManager::UseHeart();
    // A heart takes 1800 seconds to come back, so after 1790 the label has to show 10 seconds.
    Pass(1790);
    UINoMoreHearts::Open(7);
    Play(1);
    EXPECT_EQ(TextOf<UINoMoreHearts>("CountLabel"), "00:00:10");
    EXPECT_FALSE(IsSeen<UINoMoreHearts>("PlayGameBtn"));
    EXPECT_EQ(LocalUser::Current.GameStatistics->NoHeartWithCoinsCount, 1);

    // No heart item is owned yet, so this tap leads to the purchase window. The same tap further
    // down finds the bought item, uses it and raises the hearts from 0 to 1.
    Tap<UINoMoreHearts>("Heart1Btn");
    Play(1);
    EXPECT_EQ(TextOf<UIGetItem>("NeedGold") + " " + TextOf<UIGetItem>("PriceOld") + " " + TextOf<UIGetItem>("PriceNow"),
              "25 75 63");
    Tap<UIGetItem>("Buy1Btn");
    Play(1);
    EXPECT_EQ(LocalUser::Current.Coins, 75);
    EXPECT_EQ(GlobalVars::UsingItem, None);
    EXPECT_TRUE(Window<UINoMoreHearts>().IsPopUp());
    GlobalVars::CurStageNum = 7;
    Tap<UINoMoreHearts>("Heart1Btn");
    EXPECT_EQ(HeartManager::HeartCount, 1);
    Tap<UINoMoreHearts>("PlayGameBtn");
    Play(1);
    EXPECT_EQ(stages.Wanted, std::vector{7});

    // Whoever comes from the counter has asked for no stage, and plays on.
    GameUserItemManager::Instance->AddItem(PurchasedItem::Item_AddOneHeart, 1, "Test");
    UINoMoreHearts::Open(UINoMoreHearts::NoStage);
    Play(1);
    Tap<UINoMoreHearts>("Heart1Btn");
    Tap<UINoMoreHearts>("PlayGameBtn");
    Play(1);
    EXPECT_EQ(stages.Wanted, (std::vector{7, 0}));
}

TEST_F(HeartWindowsTest, AHeartThatComesBackIsSeenAtOnce) {
    for (int i = 0; i < 5; ++i) HeartManager::UseHeart();
    // The clock goes back.
    Pass(-3600);
    // The hearts now seem to have been used an hour in the future. The wait is still one interval
    // of 30 minutes, not 90.
    UINoMoreHearts::Open(7);
    Play(0.1);
    EXPECT_EQ(TextOf<UINoMoreHearts>("CountLabel"), "00:30:00");
    Pass(1801);
    Play(0.1);
    EXPECT_EQ(TextOf<UINoMoreHearts>("HeartNum"), "1");
    EXPECT_TRUE(IsSeen<UINoMoreHearts>("PlayGameBtn"));

    Items().AddItem(Item_Hearts, 1, "Test");
    // These 9005 seconds hold five intervals, enough to go from 1 heart to the full 5. Heart5Btn
    // then has nothing to add and must leave the item alone.
    Pass(5 * 1801);
    Play(0.1);
    EXPECT_TRUE(IsSeen<UINoMoreHearts>("HeartMax"));
    Tap<UINoMoreHearts>("Heart5Btn");
    EXPECT_EQ(Items().GetItemCount(Item_Hearts), 1) << "nothing is missing";
}

TEST_F(HeartWindowsTest, WithoutCoinsTheStoreIsNext) {
    TestStore store;
    SetCoins(20);
    // PopUp takes no item, so the one on offer goes through this global and must be set before the
    // window opens.
    GlobalVars::UsingItem = ItemInGame_Rainbow;
    Window<UIGetItem>().PopUp(true);
    // Asked at the tap, not when the window has come in.
    Tap<UIGetItem>("Buy1Btn");
    EXPECT_EQ(store.OpenedTab, StoreTab::COIN);
    EXPECT_EQ(TextOf<UIGetItem>("PriceNow"), "229");
    Play(1);
    Tap<UIGetItem>("CloseBtn");
    Play(1);

    // Over the store, the player is asked first.
    GlobalVars::UsingItem = ItemInGame_Rainbow;
    Window<UIGetItem>().ShowItems();
    Play(1);
    Tap<UIGetItem>("Buy3Btn");
    Play(1);
    EXPECT_FALSE(Window<UIGetItem>().Visible());
    Tap<UIMessageBox>("RightBtn");
    EXPECT_TRUE(Window<UIStore>().mUIObject.Find("GoldTrans").IsActive());
    EXPECT_EQ(LocalUser::Current.Coins, 20);
}

TEST_F(HeartWindowsTest, TheBagUsesOneHeartATap) {
    HeartManager::UseHeart();
    HeartManager::UseHeart();
    Items().AddItem(Item_AddOneHeart, 2, "Test");
    Window<UIBaggage>().PopUp(false);
    Play(1);
    Window<UIBaggage>().mUIObject.Find("ItemTrans_0").Get<engine::Button>("ItemBtn")->Click();
    Play(1);
    Tap<UIBaggage>("UseBtn");
    // No Play runs between the two taps, so the second must be ignored: 3 hearts and 2 items
    // become 4 and 1, not 5 and 0.
    Tap<UIBaggage>("UseBtn");
    EXPECT_EQ(HeartManager::HeartCount, 4);
    EXPECT_EQ(Items().GetItemCount(Item_AddOneHeart), 1);
    Play(1);
    EXPECT_FALSE(IsSeen<UIBaggage>("IntroBoard"));
    // The last heart comes back by itself, while he reads what the item does.
    Window<UIBaggage>().mUIObject.Find("ItemTrans_1").Get<engine::Button>("ItemBtn")->Click();
    Play(1);
    EXPECT_TRUE(IsSeen<UIBaggage>("UseBtn"));
    Pass(3600);
    Play(1);
    EXPECT_FALSE(IsSeen<UIBaggage>("UseBtn"));
}

TEST_F(HeartWindowsTest, TheBagTellsTheTimeThatIsLeft) {
    GameEnviroment::Instance().CurLanguage = Language::English;
    // Odd seconds are dropped, so 7261 seconds read as 2 hours and 1 minute, but anything short of
    // a minute still shows as 1. In Chinese the hours run on past 24 instead of turning into days.
    const std::pair<double, const char*> cases[] = {{86400 + 1800, "1TxtDays 0TxtHours 30TxtMin"},
                                                    {2 * 3600 + 61, "2TxtHours 1TxtMin"},
                                                    {300, "5TxtMin"},
                                                    {40, "1Min"},
                                                    {0, ""}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(UIBaggage::GetTimeCountDownString(engine::TimeSpan::FromSeconds(seconds)), text);
    GameEnviroment::Instance().CurLanguage = Language::Chinese;
    EXPECT_EQ(UIBaggage::GetTimeCountDownString(engine::TimeSpan::FromSeconds(86400 + 1800)), "24:30:00");
}

TEST_F(HeartWindowsTest, WhatAStagePromisedIsGivenOnceHoweverTheWindowCloses) {
    const Stages stages;
    int given = 0;
    Window<UIUnlockItem>().SetRewards(CapsConfig::TranslateStrToRewards("item:5-3,item:4-1"),
                                      engine::Free([&] { ++given; }));
    Window<UIUnlockItem>().PopUp(false);
    Play(1);
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Hammer), 0);
    Tap<UIUnlockItem>("OKBtn");
    // A second way of closing, right after the button. The rewards must still come once: 3 hammers
    // and not 6, with a single callback.
    UIWindow::ClosePopUp();
    Play(2);
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Hammer), 3);
    EXPECT_EQ(given, 1);
    EXPECT_EQ(stages.Wanted, std::vector{0});
}

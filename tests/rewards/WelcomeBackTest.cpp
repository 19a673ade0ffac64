/*
 * Takes the greeting for returning players from its offer to the closed window and checks what the
 * player owns afterwards. The offer has to come first; then the pop-up manager hands out the
 * window, which the test shows and closes itself. Balances and free-heart time are global, so a
 * case builds on what the earlier ones left.
 */
#include "anim/AgileManager.h"
#include "cloud/CloudRoom.h"
#include "core/GameObjectPool.h"
#include "economy/PlayerFixture.h"
#include "rewards/UIWelcomeBack.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/WindowFixture.h"

namespace {

class WelcomeBackTest : public testing::Test {
protected:
    WelcomeBackTest() {
        AgileManager::Init();
        RegisterCloudParts();
        GameEnviroment::Instance().OpenWelcomeBack = true;
    }
    ~WelcomeBackTest() override {
        GameEnviroment::Instance().OpenWelcomeBack = false;
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
    }

    TestProfile Player;
    TestWindows Screen;
};

}  // namespace

TEST_F(WelcomeBackTest, PresentsGrowWithTheDaysAwayAndComeOnce) {
    struct Case {
        int daysAway;
        int coins, bombs, hammers;
        const char* heartsUntil;
    };
    // The heart times add up over the rows, since one player goes through them: 2 hours, then 2
    // more make 04:00:00, 4 more make 08:00:00, and 24 each time make 32:00:00 and 56:00:00.
    const Case cases[] = {
        {0, 0, 0, 0, ""},
        {4, 0, 0, 0, ""},
        {5, 200, 1, 0, "02:00:00"},
        {14, 200, 1, 0, "04:00:00"},
        {15, 500, 1, 0, "08:00:00"},
        {30, 1000, 2, 2, "32:00:00"},
        {400, 1000, 2, 2, "56:00:00"},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(std::to_string(one.daysAway) + " days");
        const int coins = LocalUser::Current.Coins;
        const int bombs = Player.Items().GetItemCount(PurchasedItem::ItemPreGame_AddBomb);
        const int hammers = Player.Items().GetItemCount(PurchasedItem::ItemInGame_Hammer);
        MapVisit::Begin();
        UIWelcomeBack::Offer(one.daysAway);
        UIWindow* window = MapPopManager::GetMapPopWindow();
        ASSERT_EQ(window != nullptr, one.coins > 0);
        if (window == nullptr) continue;
        window->PopUp(false);
        Screen.Play(0.5);
        // It comes back from below another one.
        Screen.Windows->GetUIWindow("UIWelcomeBack")->HideWindow(false);
        // A second showing must not pay again, or the differences below would be twice the
        // expected presents.
        window->PopUp(false);
        Screen.Play(0.5);
        window->Close();
        Screen.Play(0.5);
        EXPECT_EQ(LocalUser::Current.Coins - coins, one.coins);
        EXPECT_EQ(Player.Items().GetItemCount(PurchasedItem::ItemPreGame_AddBomb) - bombs, one.bombs);
        EXPECT_EQ(Player.Items().GetItemCount(PurchasedItem::ItemInGame_Hammer) - hammers, one.hammers);
        EXPECT_EQ(HeartManager::GetFreeHeartRestTimeStr(), one.heartsUntil);
    }
}

TEST_F(WelcomeBackTest, AGreetingThatNobodySawComesWithTheNextLogIn) {
    UIWelcomeBack::Offer(30);
    MapPopManager::GetMapPopWindow();  // the game ends before it shows
    MapVisit::Begin();
    // One day away earns no greeting by itself, as the table above has none even for 4 days. The
    // window can only stem from the first offer.
    UIWelcomeBack::Offer(1);
    EXPECT_NE(MapPopManager::GetMapPopWindow(), nullptr);
}

/*
 * Checks the window that shows new rewards. Give grants them to the account at once and adds them
 * to a waiting list, and ShowItems then shows that list. The tests follow the gap between the two:
 * coins are already owned while the HUD still holds them back until their flight ends.
 */
#include "economy/RewardGranter.h"
#include "economy/ShopWindowFixture.h"
#include "economy/UINewItem.h"

namespace {

class NewItemsTest : public ShopWindowTest {
protected:
    static void Give(const char* rewards) {
        UINewItem::Append(RewardGranter::Grant(CapsConfig::TranslateStrToRewards(rewards), "Test"));
    }
    void PressOk() { Tap<UINewItem>("OKBtn"); }
    static int HeldBack() { return HudManager::Current().HeldBack(HudFlyEffect::Gold); }

    // The places and counts of all slots that are seen.
    std::string Slots() {
        // Gives one string such as "x3 50,50 " per active slot, in slot order and with a space at
        // the end, so that a single comparison covers counts, places and missing slots.
        std::string slots;
        for (int i = 1; i <= 12; ++i) {
            const engine::Object slot = Window<UINewItem>().mUIObject.Find("Item" + std::to_string(i));
            if (!slot.IsActive()) continue;
            const engine::Vector3 place = slot.LocalPosition();
            slots += slot.Get<engine::Label>("ItemNum")->Text() + " " + std::to_string(static_cast<int>(place.x)) +
                     "," + std::to_string(static_cast<int>(place.y)) + " ";
        }
        return slots;
    }
};

}  // namespace

TEST_F(NewItemsTest, CountersWaitForWhatFliesToThem) {
    int closed = 0;
    SetCoins(1000);
    Give("gold:50");
    Give("gold:70");
    UINewItem::ShowItems(engine::Free([&] { ++closed; }));
    EXPECT_EQ(LocalUser::Current.Coins, 1120);
    EXPECT_EQ(HeldBack(), 120);
    Play(1);
    EXPECT_EQ(Slots(), "x120 0,0 ");
    PressOk();
    // The second press must not start another flight or call the closing callback twice.
    PressOk();
    Play(0.4);
    EXPECT_EQ(HeldBack(), 120);
    Play(0.2);
    EXPECT_EQ(HeldBack(), 0);
    EXPECT_EQ(closed, 0);
    Play(1);
    EXPECT_FALSE(Window<UINewItem>().Visible());
    EXPECT_EQ(closed, 1);

    Give("item:5-1");
    UINewItem::ShowItems();
    EXPECT_EQ(Slots(), "x1 0,0 ");
    EXPECT_EQ(LocalUser::Current.Coins, 1120);
}

TEST_F(NewItemsTest, EachKindHasItsPlaceAndTheRestIsGrantedUnseen) {
    Give("gold:20,item:5-1,item:4-1,item:5-2");
    UINewItem::ShowItems();
    // The two gifts of item 5 share one slot, 1 and 2 making x3. Three kinds stand as two above
    // one; seven, below, as four above three, 100 apart and centred.
    EXPECT_EQ(Slots(), "x20 -50,50 x3 50,50 x1 0,-50 ");
    Give("item:0-1,item:1-1,item:8-1,item:10-1");
    UINewItem::ShowItems();
    EXPECT_EQ(Slots(), "x20 -150,50 x3 -50,50 x1 50,50 x1 150,50 x1 -100,-50 x1 0,-50 x1 100,-50 ");
    // These six make thirteen kinds for twelve slots, so the account is asked instead of the
    // window.
    Give("item:11-1,item:12-1,item:13-1,item:14-1,item:21-1,item:28-1");
    UINewItem::ShowItems();
    EXPECT_EQ(Items().GetItemCount(PurchasedItem::ItemDrawChance), 1);
    // Something new comes while the old is still flying.
    PressOk();
    Play(0.2);
    Give("gold:5");
    // The end of the old flight must not close the window that now shows the new gold.
    UINewItem::ShowItems();
    Play(2);
    EXPECT_EQ(Slots(), "x5 0,0 ");
    PressOk();
    Play(2);
    EXPECT_FALSE(Window<UINewItem>().Visible());
}

TEST_F(NewItemsTest, WithoutARewardNothingOpensAndPlayGoesOn) {
    int closed = 0;
    const auto count = engine::Free([&] { ++closed; });
    Give("");
    UINewItem::ShowItems(count);
    EXPECT_FALSE(Window<UINewItem>().Visible());
    EXPECT_EQ(closed, 1);
    // What was taken doesn't come again.
    Give("gold:5");
    UINewItem::ShowItems();
    Play(1);
    PressOk();
    Play(2);
    UINewItem::ShowItems(count);
    EXPECT_FALSE(Window<UINewItem>().Visible());
    EXPECT_EQ(closed, 2);
}

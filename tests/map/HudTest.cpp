#include "engine/base/Errors.h"
#include "map/MapFixture.h"
#include "map/VornicHudManager.h"
#include "ui/NumberDrawer.h"
#include "ui/SideBoard.h"

using HudTest = MapFixture;

// One feature that fails must not take counters, menus and store with it.
TEST_F(HudTest, AFeatureThatFailsCostsItsButtonAlone) {
    bool isBroken = false;
    const auto isShown = engine::Free([] { return true; });
    SideBoard::Of("GiftBagBoard") = {.IsShown = isShown};
    SideBoard::Of("PiggyBoard") = {.IsShown = engine::Free([&] {
                                       if (isBroken) throw engine::Error("broken");
                                       return true;
                                   })};
    VornicHudManager hud;
    hud.ShowMapItems();
    hud.FixedUpdate();
    EXPECT_TRUE(hud.GetHudTransform("PiggyBoard").IsActive());
    isBroken = true;
    ASSERT_NO_THROW(hud.FixedUpdate());
    EXPECT_FALSE(hud.GetHudTransform("PiggyBoard").IsActive());
    EXPECT_TRUE(hud.GetHudTransform("GiftBagBoard").IsActive());
    SideBoard::All().clear();
}

TEST_F(HudTest, AButtonShowsWhatItsFeatureSaysNow) {
    int tickets = 0;
    SideBoard::Of("RiddleBoard") = {.IsShown = engine::Free([] { return true; }),
                                    .Badge = engine::Free([&] { return tickets; }),
                                    .IsCollectable = engine::Free([&] { return tickets > 1; })};
    VornicHudManager hud;
    hud.ShowMapItems();
    const engine::Object board = hud.GetHudTransform("RiddleBoard");
    for (const auto& [count, shown] : {std::pair(0, 0), {1, 1}, {99, 99}, {100, 99}, {123456, 99}, {0, 0}}) {
        tickets = count;
        Play(1.1);
        hud.FixedUpdate();
        EXPECT_EQ(board.Find("Badge").IsActive(), count > 0) << count;
        EXPECT_EQ(count > 0 ? board.GetBelow<NumberDrawer>()->GetNumber() : 0, shown);
        EXPECT_EQ(board.Find("Aim").IsActive(), count > 1) << count;
    }
    SideBoard::All().clear();
}

// The button for more hearts is gone only while they are free.
TEST_F(HudTest, HeartsCanBeAddedAgainAsSoonAsTheyCost) {
    VornicHudManager hud;
    hud.ShowMapItems();
    const engine::Object add = hud.GetHudTransform("AddHeartBtn");
    const auto canAdd = [&] {
        hud.FixedUpdate();
        return add.IsActive();
    };
    EXPECT_TRUE(canAdd());
    HeartManager::StartFreeHeart(engine::TimeSpan::FromMinutes(5));
    EXPECT_FALSE(canAdd());
    Pass(301);
    EXPECT_TRUE(canAdd());
    hud.SetShowItem({.bShowHeart = true});
    EXPECT_FALSE(canAdd());
}

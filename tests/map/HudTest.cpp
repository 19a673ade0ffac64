#include "engine/base/Errors.h"
#include "map/MapFixture.h"
#include "map/VornicHudManager.h"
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

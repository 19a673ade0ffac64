#include "engine/base/Errors.h"
#include "map/MapFixture.h"
#include "map/VornicHudManager.h"
#include "ui/SideBoard.h"

using SideMenusTest = MapFixture;

// One feature that fails must not take counters, menus and store with it.
TEST_F(SideMenusTest, AFeatureThatFailsCostsItsButtonAlone) {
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

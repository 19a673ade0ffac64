/*
 * Looks at the lucky draw from its tables to the wheel on the screen. The prizes are weighed
 * against the price of a draw, the random choice is compared with the weights in the table, and a
 * wheel is turned frame by frame to see where it stops. Draw creates the ActivityManager on each
 * call, so a test that changes the table calls it again to get the new sectors.
 */
#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "engine/scene/Button.h"
#include "events/ActivityManager.h"
#include "events/SpinDraw.h"
#include "leveldata/CustomConfig.h"
#include "ui/WindowFixture.h"

namespace {

class SpinDrawTest : public TestWindows, public PlayerFixture {
protected:
    LuckyDraw& Draw() { return BaseManager::Create<ActivityManager>().Draw; }
    engine::Object Window() {
        const engine::Object window = engine::Object::Create("Window");
        // The part is renamed to Body because SpinDraw is given that name to find the wheel in its
        // window.
        engine::Templates::Instantiate("Parts/Wheel", window).SetName("Body");
        return window;
    }
};

// What a prize is worth in coins. Gold counts as it is, a timed item as a flat 60 however long it
// lasts, and other items by number and price, so 2 pieces at 40 coins count 80.
int PriceOf(const GameRewards::RewardValue& reward) {
    constexpr int FreeTime = 60;
    if (reward.Type == GameRewardType::Gold) return reward.Value;
    return reward.TimeLimit > engine::TimeSpan() ? FreeTime : reward.Value * CapsConfig::GetItemPrice(reward.ItemId);
}

}  // namespace

// Whoever draws for coins is neither robbed nor made rich, and can't sell a prize for more than the draw has cost.
TEST_F(SpinDrawTest, ADrawIsWorthALittleLessThanItCosts) {
    GameEnviroment::Instance().EnableAsyncOperation = false;
    CapsConfig::LoadItems();
    // The table has two columns of weights, and pointers to the members let the same bounds hold
    // for both.
    for (const auto weight : {&ActivityLuckyDrawReward::weight, &ActivityLuckyDrawReward::goldWeight}) {
        int worth = 0, weights = 0;
        for (const ActivityLuckyDrawReward& sector : Draw().GetLuckyDrawRewardData()) {
            // The weighted sum is compared with the price times all weights, which spares a
            // division. With weights of 100 and a price of 50 it has to lie between 4250 and 5000.
            worth += sector.*weight * PriceOf(sector.rewards.Items.at(0));
            weights += sector.*weight;
            EXPECT_LT(sector.sellPrice, CustomConfig::DrawCoin);
        }
        EXPECT_GT(worth, 0.85 * CustomConfig::DrawCoin * weights);
        EXPECT_LT(worth, CustomConfig::DrawCoin * weights);
    }
}

TEST_F(SpinDrawTest, SectorsComeByTheirWeight) {
    TestTexts backEnd;
    std::string rows;
    // Only rows 3 and 8 have a weight, 5 and 15 of 20 in all. In 2000 draws that makes about 500
    // and 1500.
    for (int i = 0; i < 12; ++i) rows += (i == 3 ? "5" : i == 8 ? "15" : "0") + std::string(" gold:1 0 0 0\n");
    backEnd.Texts["ActivityLuckyDrawReward"] = rows;
    const LuckyDraw& draw = Draw();
    std::map<int, int> drawn;
    for (int i = 0; i < 2000; ++i) ++drawn[draw.LuckyDrawRandVornic()];
    EXPECT_EQ(drawn.size(), 2u);
    EXPECT_NEAR(drawn[3], 500, 120);
    EXPECT_EQ(draw.LuckyDrawRandVornicGold(), 0) << "without any weight it is the first one";
    // A row of this text has 8 characters, so the loop stops after twelve rows. The word "again"
    // stands for a further chance to draw.
    for (std::string& text = backEnd.Texts["ActivityLuckyDrawReward"] = {}; text.size() < 12 * 8;) text += "1 again\n";
    EXPECT_EQ(Draw().GetLuckyDrawRewardData()[5].rewards.Items.at(0).ItemId, PurchasedItem::ItemDrawChance);
    // One row instead of twelve, so no sectors are handed out at all.
    backEnd.Texts["ActivityLuckyDrawReward"] = "1 gold:5 1 1 0";
    EXPECT_TRUE(Draw().GetLuckyDrawRewardData().empty()) << "a wheel with a hole is closed";
}

TEST_F(SpinDrawTest, TheWheelRestsOnTheSectorThatWasDrawn) {
    const engine::Object window = Window();
    // The lambda captures nothing, so the counter has to be static. It is set to 0 by hand because
    // it would outlive a repeated run.
    static int taken;
    taken = 0;
    SpinDraw wheel(window, Draw().GetLuckyDrawRewardData(), "Body", [] { ++taken; });
    std::vector<int> seconds;
    for (int sector = 0; sector < 12; ++sector) {
        wheel.StartDraw(sector);
        int frames = 0;
        for (; wheel.IsRotating(); ++frames) {
            wheel.Update();
            RunFrame();
        }
        seconds.push_back(static_cast<int>(frames * Frame));
        const engine::Object fan = window.Find("Wheel").Child(sector);
        // A cosine of -1 means half a turn, whatever number of full turns came before it.
        EXPECT_NEAR(std::cos(engine::ToRadians(fan.Angles().z)), -1, 0.001) << "sector " << sector << " is at the top";
        EXPECT_TRUE(window.Find("RewardTrans").IsActive());
        window.Get<engine::Button>("GetBtn")->Click();
        EXPECT_FALSE(window.Find("RewardTrans").IsActive());
    }
    EXPECT_EQ(taken, 12);
    // Fractions are cut off, so 5 stands for anything from 5 to just under 6 seconds.
    EXPECT_EQ(seconds.front(), 5);
    EXPECT_LT(seconds.back(), 3) << "whoever turns it often waits less";
}

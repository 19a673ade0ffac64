/*
 * Turns one reward text into rewards, grants them and moves the clock to see when the timed ones
 * run out.
 */
#include "economy/PlayerFixture.h"
#include "economy/RewardGranter.h"

namespace {

class EventRewardsTest : public PlayerFixture {};

}  // namespace

TEST_F(EventRewardsTest, FreeTimeIsGivenInMinutes) {
    constexpr const char* Text = "gold:30,item:29-1-5,item:1-1-15,item:5-2,petpoint:9";
    RewardGranter::Grant(CapsConfig::TranslateStrToRewards(Text, RewardTexts::OfEvents), "Test");
    EXPECT_EQ(LocalUser::Current.Coins, 30);
    EXPECT_EQ(LocalUser::Current.PetPoint, 0);
    EXPECT_EQ(Items().GetItemCount(PurchasedItem::ItemInGame_Hammer), 2);
    // The third number is minutes: free hearts last 5, so they hold after 4 and are gone after 6.
    // The other item has 15, and its stock stays at 0.
    Pass(4 * 60);
    EXPECT_TRUE(HeartManager::IsFreeHeart());
    Pass(2 * 60);
    EXPECT_FALSE(HeartManager::IsFreeHeart());
    EXPECT_TRUE(ItemTimeLimitManager::Instance->IsItemLimitActive(PurchasedItem::ItemPreGame_AddEatColor));
    Pass(10 * 60);
    EXPECT_FALSE(ItemTimeLimitManager::Instance->IsItemLimitActive(PurchasedItem::ItemPreGame_AddEatColor));
    EXPECT_EQ(Items().GetItemCount(PurchasedItem::ItemPreGame_AddEatColor), 0);
}

#include "economy/PlayerFixture.h"
#include "levelui/FreeItemOffer.h"
#include "levelui/PlayedLevel.h"

namespace {

class FreeItemOfferTest : public TestWindows, public PlayerFixture {};

}  // namespace

// Whoever has never watched a video has not waited less than anybody else.
TEST_F(FreeItemOfferTest, AVideoIsThereAtOnceAndThenAfterThreeMinutes) {
    Videos videos;
    GlobalVars::CurStageNum = 41;
    LocalUser::Current.PayScore = -1;
    UIWindow& window = *Windows->CreateWindow("UIStageInfo", UIAnchor::Center, false);
    window.ShowWindow();
    FreeItemOffer offer(window, {});
    const auto isThere = [&] { return window.mUIObject.Find("AdBtn").IsActive(); };
    offer.RefreshGiftAD();
    EXPECT_TRUE(isThere());
    LocalUser::Current.LastWatchGiftTick = GlobalVars::TimeNow().Ticks;
    offer.RefreshGiftAD();
    offer.Update();
    EXPECT_FALSE(isThere());
    EXPECT_EQ(window.mUIObject.Get<engine::Label>("GiftCountDown")->Text(), "03:00");
    Pass(181);
    offer.Update();
    EXPECT_TRUE(isThere());
}

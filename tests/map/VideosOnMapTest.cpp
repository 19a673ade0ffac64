// What a player gets for watching videos on the map.
#include "core/CountDownManager.h"
#include "economy/UINewItem.h"
#include "map/AreaGates.h"
#include "map/MapFixture.h"
#include "map/UIBlocker.h"
#include "rewards/Videos.h"
#include "ui/SideBoard.h"

namespace {

class VideosOnMapTest : public MapFixture {
protected:
    VideosOnMapTest() { CountDowns.Load(); }

    Videos Ads;
    CountDownManager CountDowns;
};

}  // namespace

TEST_F(VideosOnMapTest, CoinsComeEveryTenMinutes) {
    GameEnviroment::Instance().AdsCoins = 20;
    const SideBoard& board = SideBoard::Of("VideoADBoard");
    ASSERT_TRUE(board.IsShown());
    board.OnTap();
    EXPECT_EQ(LocalUser::Current.Coins, 20);
    EXPECT_TRUE(Windows->GetUIWindow<UINewItem>()->Visible());
    Pass(590);
    EXPECT_FALSE(board.IsShown());
    Pass(20);
    EXPECT_TRUE(board.IsShown());
}

TEST_F(VideosOnMapTest, AGateOpensForItsVideos) {
    struct Case {
        int WatchedBefore, Needed, Videos;
    };
    AreaGates::CurBlockerIndex = 0;
    for (const Case& one : {Case{0, 3, 3}, {2, 3, 1}, {3, 3, 4}, {0, 0, 1}}) {
        LocalUser::Current.StageAvailableCount = LocalUser::Current.FinishedStageCount = 20;
        Stored<int>("BlockerStage_20") = one.WatchedBefore;
        CapsConfig::Blockers[0].UnLockUser = one.Needed;
        MapController map;
        auto& window = *Windows->GetUIWindow<UIBlocker>();
        window.PopUp(false);
        for (int video = 1; video <= one.Videos; ++video) {
            EXPECT_EQ(LocalUser::Current.StageAvailableCount, 20) << one.WatchedBefore << " of " << one.Needed;
            window.GetChildComponent<engine::Button>("AskBtn")->Click();
        }
        EXPECT_EQ(LocalUser::Current.StageAvailableCount, 21) << one.WatchedBefore << " of " << one.Needed;
        Play(1);
    }
}

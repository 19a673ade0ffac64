// The shipped tables and templates of the map fit together: whoever adds an area or a stage learns here what is
// missing.
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "engine/SceneFixture.h"
#include "engine/base/Place.h"
#include "engine/scene/Templates.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "map/HudFlights.h"
#include "map/LevelRewards.h"
#include "map/MapRoom.h"
#include "ui/RegisterParts.h"

using namespace engine;

class MapTablesTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        RegisterUIParts();
        m_room = StartMap();
        Templates::SetFolder(InProject("assets/windows"));
        Atlas::SetFolder(InBuild("assets/atlas"));
        ResourceManager::AddTextFolders(InProject("assets"));
        CapsConfig::Create();
        CapsConfig::Instance->LoadBlockerDatas();
    }
    void TearDown() override {
        CapsConfig::Instance.reset();
        Templates::ReleaseAll();
        Resources::RemoveFolders();
        m_room.reset();
        SceneTest::TearDown();
    }

private:
    std::unique_ptr<Room> m_room;
};

TEST_F(MapTablesTest, StagesLieInTheirAreas) {
    struct Place {
        int Stage, Area, Index;
    };
    for (const Place place : {Place{1, 0, 0}, {20, 0, 19}, {21, 1, 0}, {40, 1, 19}, {41, 2, 0}}) {
        EXPECT_EQ(MapAreas::GetMapAreaIndex(place.Stage), place.Area) << place.Stage;
        EXPECT_EQ(MapAreas::GetIndexFromStageNum(place.Stage), place.Index) << place.Stage;
        EXPECT_EQ(MapAreas::GetStageNumFromIndex(place.Area, place.Index), place.Stage);
    }
    EXPECT_EQ(MapAreas::GetMapAreaIndex(CapsConfig::TotalStageCount + 1), 0);
}

TEST_F(MapTablesTest, EveryAreaHasItsStagesAndGates) {
    for (int area = 0; area < MapAreas::Count(); ++area) {
        const std::string name = "Map/MapArea" + std::to_string(area + 1);
        const Object root = Templates::Get(name);
        ASSERT_TRUE(root) << name;
        for (int i = 1; i <= MapAreas::StageCount(area); ++i)
            EXPECT_TRUE(root.Find("StageButtons/Stage" + std::to_string(i))) << name << ", stage " << i;
        for (size_t gate = 1; gate <= MapAreas::Gates(area).size(); ++gate) {
            EXPECT_TRUE(root.Find("Blocker" + std::to_string(gate))) << name;
            EXPECT_TRUE(root.Find("Blocker" + std::to_string(gate) + "Passed")) << name;
        }
        GlobalVars::CurStageNum = MapAreas::FirstStage(area);
        EXPECT_NE(Atlas::Get("UIBackground")->Find(MapAreas::Background()), nullptr) << name;
        EXPECT_EQ(static_cast<bool>(root.Find("PortalToNextArea")), area + 1 < MapAreas::Count()) << name;
        EXPECT_EQ(static_cast<bool>(root.Find("PortalToLastArea")), area > 0) << name;
    }
    EXPECT_EQ(Errors, std::vector<std::string>());
}

TEST_F(MapTablesTest, BoostersWaitWhereTheyUnlock) {
    LevelRewardTable table;
    table.Load();
    GameEnviroment::Instance().EnableAsyncOperation = false;
    CapsConfig::LoadItems();
    GameEnviroment::Instance().EnableAsyncOperation = true;
    ASSERT_FALSE(CapsConfig::GameItems.empty());
    for (const GameItem& item : CapsConfig::GameItems) {
        if (item.UnLockNum == 0) continue;
        const LevelRewards* row = table.Find(item.UnLockStage + 1);
        ASSERT_NE(row, nullptr) << item.UnLockStage;
        EXPECT_EQ(row->rewards.Items.at(0).ItemId, item.Item);
        EXPECT_EQ(row->rewards.Items.at(0).Value, item.UnLockNum);
    }
    EXPECT_EQ(Errors, std::vector<std::string>());
}

TEST(HudFlightsTest, AmountsFlyAsAFewIcons) {
    struct Flight {
        HudFlyEffect Effect;
        int Amount, Icons;
    };
    for (const Flight& flight : {Flight{HudFlyEffect::Gold, 1, 0},
                                 {HudFlyEffect::Gold, 100, 50},
                                 {HudFlyEffect::Gold, 101, 10},
                                 {HudFlyEffect::Gold, 250, 20},
                                 {HudFlyEffect::PetPoint, 101, 20},
                                 {HudFlyEffect::Heart, 3, 3}})
        EXPECT_EQ(HudFlights::IconCount(flight.Effect, flight.Amount), flight.Icons) << flight.Amount;
}

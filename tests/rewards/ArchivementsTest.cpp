#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "rewards/ArchivementManager.h"

namespace {

using enum ArchivementState;

class ArchivementsTest : public PlayerFixture {
protected:
    ArchivementsTest() {
        GameEnviroment::Instance().OffLineMode = true;
        m_backEnd.Texts["Archivement"] =
            "Stages 0 10,50,100 1 gold:100,gold:200,item:5-1 None 1 1 0\n"
            "Red 11 20 1 gold:10 None 2 1 5\n"
            "RedAgain 12 20 1 gold:10 None 2 1 5\n"
            "Poor 1 10,20 1 gold:10 None 1 1 0\n";
        LocalUser::Current.GameStatistics->Init();
    }
    ~ArchivementsTest() override { GameEnviroment::Instance().OffLineMode = false; }

    ArchivementManager& Achievements() { return BaseManager::Create<ArchivementManager>(); }
    static const ArchivementData& Stages() {
        return *ArchivementManager::Instance->GetArchivementById(ArchivementIDEnum::PassLevelNum);
    }

private:
    TestTexts m_backEnd;
};

}  // namespace

TEST_F(ArchivementsTest, EachTierIsClaimedOnce) {
    ArchivementManager& achievements = Achievements();
    EXPECT_EQ(achievements.ArchivementList.size(), 2u) << "bad rows cost only themselves";
    LocalUser::Current.FinishedStageCount = 60;
    ArchivementManager::RefreshArchivement();
    const auto claim = [&] { return achievements.GetArchivementReward(ArchivementIDEnum::PassLevelNum, {}); };
    EXPECT_TRUE(claim());
    EXPECT_EQ(Stages().state, CanGetReward) << "the next tier is reached already";
    EXPECT_TRUE(claim());
    EXPECT_FALSE(claim());
    EXPECT_EQ(LocalUser::Current.Coins, 300);

    Achievements();
    EXPECT_EQ(Stages().currentProgress, 2);
    LocalUser::Current.FinishedStageCount = 100;
    ArchivementManager::RefreshArchivement();
    EXPECT_TRUE(ArchivementManager::Instance->GetArchivementReward(ArchivementIDEnum::PassLevelNum, {}));
    ArchivementManager::RefreshArchivement();
    EXPECT_EQ(Stages().state, Finished);
    EXPECT_EQ(Stages().currentProgress, 2);
}

TEST_F(ArchivementsTest, PiecesOfAColourCount) {
    ArchivementManager& achievements = Achievements();
    LocalUser::Current.GameStatistics->AddEatBlock(TBlockColor::Red, 20);
    ArchivementManager::RefreshArchivement();
    EXPECT_EQ(achievements.CanGetRewardAchivementCount(), 1);
}

TEST_F(ArchivementsTest, TheFurtherCopyWins) {
    struct Case {
        const char *own, *cloud;
        int tier, count;
        ArchivementState state;
    };
    const Case cases[] = {
        {"0,1,9,1", "0,2,3,0", 2, 9, Collecting},   {"0,2,9,0", "0,1,3,1", 2, 9, Collecting},
        {"0,1,9,0", "0,1,12,0", 1, 12, Collecting}, {"0,1,9,0", "0,1,3,1", 1, 9, CanGetReward},
        {"0,1,9,0", "0,5,3,0", 2, 9, Finished},     {"0,1,9,2", "x,1/7,1,1,1", 1, 9, Collecting},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(std::string(one.own) + " and " + one.cloud);
        LocalUser::Current.ArchivementData = one.own;
        // Nothing is counted anew, so the merge alone is seen.
        GameEnviroment::Instance().OffLineMode = false;
        Achievements().LoadServerData(one.cloud);
        EXPECT_EQ(Stages().currentProgress, one.tier);
        EXPECT_EQ(Stages().getNum, one.count);
        EXPECT_EQ(Stages().state, one.state);
    }
}

// After a log-out the statistics begin anew.
TEST_F(ArchivementsTest, CountsGoOnFromThePlayersRecord) {
    Achievements().LoadServerData("11,0,15,0");
    LocalUser::Current.GameStatistics->AddEatBlock(TBlockColor::Red, 4);
    ArchivementManager::RefreshArchivement();
    const ArchivementData& red = *ArchivementManager::Instance->GetArchivementById(ArchivementIDEnum::EatColor5);
    EXPECT_EQ(red.getNum, 19);
    EXPECT_EQ(red.state, Collecting);
}

TEST_F(ArchivementsTest, ProgressThatOnlyOtherRunsKnowStays) {
    LocalUser::Current.ArchivementData = "13,2,40,0/0,1,9,0";
    ArchivementManager& achievements = Achievements();
    EXPECT_EQ(achievements.GetArchivementStr(), "0,1,9,0/11,0,0,0/13,2,40,0");
    GameEnviroment::Instance().OffLineMode = false;
    EXPECT_EQ(achievements.GetBetterStr("0,2,9,0/13,1,50,1/99,1,1,0"), "0,2,9,0/11,0,0,0/13,2,40,0/99,1,1,0");
}

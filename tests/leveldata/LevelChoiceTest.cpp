/*
 * Checks which level text is chosen for a stage number and how many moves the player then gets.
 * The fixture fills Texts with a map from stage numbers to names and a small level under each
 * name, so a load goes through the real lookup and reader. The result also depends on globals for
 * the test group, the stage number and the app flow, which the fixture's destructor sets again
 * after each test. Statistics, Player and Purchases supply the facts behind the move rule and must
 * be set before a level is loaded.
 */
#include "ConfigFixture.h"
#include "LevelFixture.h"
#include "core/StatisticsData.h"
#include "core/TestFacts.h"
#include "leveldata/FestivalFacts.h"

namespace {

class LevelChoiceTest : public ConfigTest {
protected:
    LevelChoiceTest() {
        // The entry 10C serves stage 10 for test group 2, and the number after Third changes that
        // stage's moves.
        Texts["LevelMap"] = "1 First\n2 Second\n10 Plain\n10C ForC\n3 Third -4\n";
        CapsConfig::Create().LoadLevelMap();
        // Each level has the same limit of 25, so a different StepLimit after loading comes from
        // the move rule and not from the text.
        for (const char* name : {"First", "Second", "Plain", "ForC", "Third", "Snow", "RiddleLevel27", "RiddleLevel28"})
            Texts[name] = LevelText().Set("StepLimit", "25").Text();
        Player.Counters = &Statistics;
    }
    ~LevelChoiceTest() override {
        GlobalVars::ABTest = 0;
        GlobalVars::CurStageNum = 1;
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
    }

    std::unique_ptr<StageData> Load(int number, bool isRiddle = false) {
        auto level = StageData::CreateStageData();
        level->LoadStageData(number, isRiddle);
        return level;
    }

    StatisticsData Statistics;
    TestPlayer Player;
    TestPurchases Purchases;
};

struct Snow : FestivalFacts {
    Snow() { Take(); }
    bool IsFestivalMode() const override { return true; }
    int StageId() const override { return 3; }
    // A name exists for index 2 alone, so the festival test passes only if stage id 3 is asked for
    // as index 2.
    std::string StageFile(int stage) const override { return stage == 2 ? "Snow" : "none"; }
};

}  // namespace

TEST_F(LevelChoiceTest, TheGroupHasItsOwnFileWhereThereIsOne) {
    GlobalVars::ABTest = 2;
    EXPECT_EQ(Load(10)->fileName, "ForC");
    // Stage 2 has no entry of its own for the group, so the plain one is used.
    EXPECT_EQ(Load(2)->fileName, "Second");
    GlobalVars::ABTest = 1;
    EXPECT_EQ(Load(10)->fileName, "Plain");
}

TEST_F(LevelChoiceTest, RiddlesAndFestivals) {
    EXPECT_EQ(Load(27, true)->LoadedStageNum, 27);
    // The loaded number moves to 228 while the file name keeps 28; riddle 27 stays as it is.
    EXPECT_EQ(Load(28, true)->LoadedStageNum, 228);
    EXPECT_EQ(Load(28, true)->fileName, "RiddleLevel28");

    const Snow festival;
    const auto level = StageData::CreateStageData();
    EXPECT_TRUE(level->LoadCurrentFestivalStage());
    EXPECT_EQ(level->fileName, "Snow");
    EXPECT_EQ(level->LoadedStageNum, 3);
}

TEST_F(LevelChoiceTest, AFailureIsLoggedAndLeavesAnEmptyLevel) {
    LogWatch log;
    const auto level = Load(2);
    // Stage 99 is not in the map. The level already holds stage 2, so the checks show that a
    // failed load empties it instead of leaving the old board playable.
    GlobalVars::CurStageNum = 99;
    EXPECT_FALSE(level->LoadCurrentStage());
    ASSERT_EQ(log.Errors.size(), 1u);
    EXPECT_TRUE(log.Errors[0].starts_with("Error loading stage 99 ex:"));
    EXPECT_EQ(level->LoadedStageNum, 99);
    EXPECT_FALSE(level->IsPlayable());
    GlobalVars::CurStageNum = 1;
    // The same object recovers once a known stage is asked for.
    EXPECT_TRUE(level->LoadCurrentStage());
    EXPECT_TRUE(level->IsPlayable());
}

TEST_F(LevelChoiceTest, MovesFollowThePlayer) {
    struct Case {
        const char* what;
        int stage, purchases, hardLevel, payLevel, failures;
        int moves;
    };
    // Each row starts from 25 moves. For stage 3 the listed change of -4 is held at -3, which
    // gives 22.
    const std::array cases{
        Case{"never paid", 1, 0, 3, 3, 8, 25},
        Case{"pays, and lost eight times", 1, 1, 1, 3, 8, 23},
        Case{"skilled", 1, 1, 2, 0, 0, 23},
        Case{"the level list comes before the skill", 3, 1, 2, 0, 0, 22},
        Case{"never less than three", 3, 1, 0, 3, 0, 22},
        Case{"lost often", 1, 1, 0, 0, 20, 30},
    };
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    for (const Case& test : cases) {
        Purchases.Purchases = test.purchases;
        Player.Skill = test.hardLevel;
        Player.Pay = test.payLevel;
        Statistics.Stage.FaileCount = test.failures;
        // The moves are settled during loading, so each row needs a fresh load after its facts are
        // set.
        const auto level = Load(test.stage);
        EXPECT_EQ(level->StepLimit, test.moves) << test.what;
        EXPECT_EQ(level->ConstStepLimit, test.moves) << test.what;
    }
    Statistics.Stage.FaileCount = 0;
    GameEnviroment::Instance().ABTestIncreaseIAP = true;
    Player.Pay = 0;
    Player.StepChange = -1;
    EXPECT_EQ(Load(1)->StepLimit, 25) << "outside the purchase test";
    Player.InPurchaseTest = true;
    EXPECT_EQ(Load(1)->StepLimit, 24) << "in the purchase test";

    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Challenge);
    // In this flow neither the list's -4 nor the player's change of -1 touches the 25.
    EXPECT_EQ(Load(3)->StepLimit, 25);

    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    Texts["First"] = LevelText().Remove("StepLimit").Text();
    // The change of -1 still applies to this player, yet the result stays 0 and does not turn
    // negative.
    EXPECT_EQ(Load(1)->StepLimit, 0) << "a level without a limit gets none";
}

// The daily challenge without a screen: what a day draws, what places pay, and what a run's levels bring.
#include "core/TestFacts.h"
#include "economy/PlayerFixture.h"
#include "modes/ChallengeCourse.h"
#include "modes/ChallengeManager.h"
#include "play/ChallengeRun.h"
#include "rewards/PetManager.h"
#include "social/ChallengeResults.h"

namespace {

class ChallengeTest : public testing::Test {
protected:
    std::vector<int> RunOf(engine::DateTime day) {
        std::vector<int> stages;
        int& progress = ChallengeRun::Current().CurrChallengeProgress;
        for (progress = 0; progress < ChallengeManager::Levels; ++progress)
            stages.push_back(Day.GetChallengStage(day, progress == 0));
        progress = 0;
        return stages;
    }
    static LevelResult Won(int points) { return {.IsWon = true, .Stars = 1, .Score = points, .Reason = {}, .Run = {}}; }
    static int Coins() { return PaymentManager::GetInstance().Coins(); }

    TestProfile Profile;
    ChallengeResults Results;
    ChallengeManager Day;
    ChallengeCourse Course;
};

TEST_F(ChallengeTest, EachDayIsARunThatWasComposedAndHardlyEverThatOfTheDayBefore) {
    const std::vector<std::vector<int>>& table = CapsConfig::Instance->ChallengeLeve;
    int repeated = 0;
    std::vector<int> before;
    for (engine::DateTime day = engine::DateTime::From(2026, 1, 1); day.Year() == 2026; day = day.AddDays(1)) {
        const std::vector<int> run = RunOf(day);
        bool isComposed = false;
        for (size_t column = 0; column < table[0].size(); ++column) {
            bool isSame = true;
            for (size_t step = 0; step < run.size(); ++step) isSame = isSame && table[step][column] == run[step];
            isComposed = isComposed || isSame;
        }
        EXPECT_TRUE(isComposed) << day.ToIso();
        repeated += run == before ? 1 : 0;
        before = run;
    }
    EXPECT_LT(repeated, 8);
}

TEST_F(ChallengeTest, ADrawEndsWithWhateverLists) {
    std::vector<std::vector<int>>& table = CapsConfig::Instance->ChallengeLeve;
    const engine::DateTime day = engine::DateTime::From(2026, 12, 18);
    table = {{6, 7}, {6, 7}, {6, 7}, {8}, {9}};
    const std::vector<int> run = RunOf(day);
    EXPECT_NE(run[0], run[1]);
    EXPECT_EQ(run[4], 9);
    table = {{}, {}, {}, {}, {}};
    EXPECT_EQ(RunOf(day)[0], 0);
    EXPECT_FALSE(Course.Prepare());
}

TEST_F(ChallengeTest, PlacesPayByTheirBandAndTheSizeOfTheRoom) {
    using Case = std::tuple<int, int, int, int, int>;  // players, rank; coins, reputation, the next better places
    for (const auto& [players, rank, gold, reputation, next] :
         {Case{0, 0, 50, 80, 1}, Case{37, 0, 10, 15, 20}, Case{37, 1, 60, 100, 0}, Case{499, 6, 20, 30, 5},
          Case{500, 10, 30, 30, 5}, Case{999, 11, 20, 20, 10}, Case{1000, 201, 3, 2, 200},
          Case{10'000, 200, 12, 5, 100}, Case{10'000, -1, 5, 2, 200}}) {
        const ChallengeManager::Band band = ChallengeManager::GetBand(players, rank);
        EXPECT_EQ(band.Now.Gold, gold) << players << " " << rank;
        EXPECT_EQ(band.Now.Reputation, reputation) << players << " " << rank;
        EXPECT_EQ(band.NextRank, next) << players << " " << rank;
    }
}

TEST_F(ChallengeTest, ALevelPaysOnceADayAndMoreTheFirstTime) {
    const int coins = Coins();
    Course.BookWin(Won(9'000));
    Course.BookWin(Won(1'000));
    EXPECT_EQ(Coins(), coins + 20 + 30);
    EXPECT_EQ(ChallengeRun::Current().CurrChallengeScore, 10'000);
    EXPECT_EQ(ChallengeRun::Current().CurrChallengeProgress, 2);

    // The game was killed: the next run begins with the first level, which has paid.
    DB::SetInt("ChallengeRunLevels", 0);
    StoredValue::ReadAnew();
    Course.BookWin(Won(500));
    EXPECT_EQ(Coins(), coins + 50);
    EXPECT_TRUE(Course.Last().Rewards.Items.empty());

    Day.CanGetChallengeRewardLevelToday = std::vector<int>(ChallengeManager::Levels);
    Course.BookWin(Won(500));
    EXPECT_EQ(Coins(), coins + 50 + 10);
}

TEST_F(ChallengeTest, PetsAddToThePointsAndCoinsOfALevel) {
    BaseManager::Create<PetManager>();
    PetManager& pets = *PetManager::Instance;
    for (const PetEnum pet : {PetEnum::Pet_Pirate, PetEnum::Pet_Anole5}) {
        pets.UnlockPet(pet);
        pets.GetPetObj(pet)->level = 3;
        pets.Places.UseInChallenge(pet);
    }
    const int coins = Coins();
    Course.BookWin(Won(1'000));
    EXPECT_EQ(Course.Last().BonusPercent, 20);
    EXPECT_EQ(ChallengeRun::Current().CurrChallengeScore, 1'200);
    EXPECT_EQ(Coins(), coins + 32);
    Course.BookWin(Won(1'000));
    EXPECT_EQ(ChallengeRun::Current().CurrChallengeScore, 2'400);
}

}  // namespace

#include "economy/PlayerFixture.h"
#include "rewards/PiggyManager.h"

namespace {

using enum PiggyType;

class PiggyTest : public PlayerFixture {
protected:
    PiggyTest() { GameEnviroment::Instance().OpenPiggy = true; }
    ~PiggyTest() override { GameEnviroment::Instance() = {}; }

    // The bank after a start with so many finished stages.
    PiggyManager& Bank(int finishedStages) {
        LocalUser::Current.FinishedStageCount = finishedStages;
        PiggyManager& piggy = BaseManager::Create<PiggyManager>();
        piggy.IsCanOpenPiggy();
        return piggy;
    }
    static void Fill(PiggyManager& piggy) {
        while (!piggy.IsPiggyFull()) piggy.AddStars(3);
    }
};

}  // namespace

TEST_F(PiggyTest, FourBanksComeOneAfterTheOther) {
    EXPECT_FALSE(Bank(3).IsPiggyOpen());
    const std::pair<PiggyType, int> banks[] = {{Free, 4}, {Level1, 8}, {Level2, 12}, {Level3, 16}};
    for (const auto& [type, finished] : banks) {
        if (type != Free) {
            EXPECT_FALSE(Bank(finished - 1).IsPiggyOpen());
            EXPECT_TRUE(Bank(finished - 1).GetOpenState(finished)) << "the next win brings it";
        }
        PiggyManager& piggy = Bank(finished);
        ASSERT_TRUE(piggy.IsPiggyOpen());
        EXPECT_EQ(piggy.CurrType, type);
        EXPECT_EQ(piggy.CurrCoin, 0);
        Fill(piggy);
        EXPECT_EQ(Bank(finished).CurrCoin, piggy.GetMaxCoin()) << "it is stored";
        PiggyManager::Instance->OpenPiggy();
    }
    EXPECT_FALSE(Bank(60).IsPiggyOpen());
    EXPECT_EQ(PiggyManager::Instance->CurrType, Finish);
}

TEST_F(PiggyTest, StarsFillItToTheBrimAndBounceOff) {
    PiggyManager& piggy = Bank(4);  // opens with 40 coins, holds 100, 4 a star
    EXPECT_TRUE(piggy.AddStars(3).items.Empty());
    EXPECT_FALSE(piggy.IsCanOpen());
    piggy.AddCoinToPiggy(6);
    const PiggyManager::Win opens = piggy.AddStars(1);
    EXPECT_TRUE(piggy.IsCanOpen());
    EXPECT_EQ(opens.items.GetOr(PurchasedItem::ItemInGame_Hammer), 1);
    EXPECT_TRUE(piggy.AddStars(1).items.Empty()) << "it is told once";

    piggy.AddCoinToPiggy(13);  // 96
    const PiggyManager::Win fills = piggy.AddStars(3);
    EXPECT_EQ(fills.starsTaken, 1);
    EXPECT_EQ(fills.coins, 100);
    EXPECT_EQ(fills.items.GetOr(PurchasedItem::ItemInGame_Hammer), 0) << "that one was there already";
    EXPECT_EQ(fills.items.GetOr(PurchasedItem::ItemInGame_Resort), 1);
    EXPECT_TRUE(piggy.AddStars(2).wasFull);

    const GameRewards pays = piggy.GetPiggyRewards();
    EXPECT_EQ(pays.Items.size(), 3u);
    EXPECT_EQ(pays.Items[0].Value, 100);
}

TEST_F(PiggyTest, AFullOneWaitsSevenDays) {
    Fill(Bank(4));
    PiggyManager::Instance->IsCanOpenPiggy();
    Pass(6.9 * 86400);
    PiggyManager& piggy = Bank(4);
    EXPECT_TRUE(piggy.IsPiggyFull());
    EXPECT_NEAR(piggy.GetCountDown().TotalHours(), 2.4, 0.01);
    Pass(0.2 * 86400);
    piggy.IsCanOpenPiggy();
    EXPECT_EQ(piggy.CurrCoin, 0);
    piggy.AddStars(1);
    piggy.ClearPiggy();
    EXPECT_EQ(piggy.CurrCoin, 4) << "what was won since stays";
}

TEST_F(PiggyTest, EachFifthWinShowsAFullOne) {
    PiggyManager& piggy = Bank(4);
    EXPECT_TRUE(piggy.IsWinShown());
    Fill(piggy);
    std::string shown;
    for (int win = 0; win < 10; ++win) shown += piggy.IsWinShown() ? '1' : '0';
    EXPECT_EQ(shown, "0000100001");
}

TEST_F(PiggyTest, BanksForMoneyStayAwayWhereNothingCanBePaid) {
    GameEnviroment::Instance().HideStore = 1;
    EXPECT_TRUE(Bank(8).IsPiggyOpen()) << "the first one is free";
    PiggyManager::Instance->OpenPiggy();
    EXPECT_FALSE(Bank(8).IsPiggyOpen());
    EXPECT_FALSE(Bank(7).GetOpenState(8));
}

TEST_F(PiggyTest, WithoutItsTableThereIsNone) {
    LocalUser::Current.FinishedStageCount = 4;
    PiggyManager& piggy = BaseManager::Create<PiggyManager>();
    CapsConfig::Instance->PiggyConfigMap.Remove(Level2);
    piggy.IsCanOpenPiggy();
    EXPECT_FALSE(piggy.IsPiggyOpen());
    EXPECT_FALSE(piggy.GetOpenState(8));
}

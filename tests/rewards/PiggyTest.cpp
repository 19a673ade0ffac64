#include "economy/StoreFixture.h"
#include "economy/UIStore.h"
#include "rewards/PiggyManager.h"
#include "rewards/RewardsRoom.h"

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

// As when its account has come back, and the stages follow.
TEST_F(PiggyTest, OneWhoseStagesAreMissingKeepsWhatIsInIt) {
    Bank(4).OpenPiggy();
    Bank(8).AddStars(3);
    const int coins = PiggyManager::Instance->CurrCoin;
    EXPECT_FALSE(Bank(0).IsPiggyOpen());
    EXPECT_TRUE(Bank(8).IsPiggyOpen());
    EXPECT_EQ(PiggyManager::Instance->CurrType, Level1);
    EXPECT_EQ(PiggyManager::Instance->CurrCoin, coins);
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

TEST_F(PiggyTest, AnUnknownOneReadsAsTheEnd) {
    for (const int stored : {6, 99, -3}) {
        DB::SetInt("KEY_PIGGY_TYPE", stored);
        EXPECT_FALSE(Bank(60).IsPiggyOpen()) << stored;
        EXPECT_EQ(PiggyManager::Instance->CurrType, Finish) << stored;
        StoredValue::ReadAnew();
    }
}

// Whoever has paid for a bank gets what was in it, whenever the payment comes.
TEST_F(StoreTest, TheBankThatWasSoldIsTheOneThatPays) {
    GameEnviroment::Instance().OpenPiggy = true;
    GameEnviroment::Instance().EnableAsyncOperation = false;
    CapsConfig::LoadOldGiftBag();
    LocalUser::Current.FinishedStageCount = 20;
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    const std::unique_ptr<Room> rewards = StartRewards();
    PiggyManager& piggy = BaseManager::Create<PiggyManager>();
    const auto begin = [&](PiggyType type) {
        piggy.CurrType = type;
        piggy.IsCanOpenPiggy();
        piggy.CurrCoin = piggy.GetMinOpenCoin();
    };
    const auto buy = [&](LocalStore::Outcome outcome) {
        Store->SetOutcome(outcome);
        UIStore::BuyGiftBag(piggy.GiftBagId(), "Piggy");
        Play(2);
        UIWindow::ClosePopUp();
        Play(1);
    };
    for (const auto& [sold, next] : {std::pair(Level1, Level2), {Level3, Finish}}) {
        LocalUser::Current.Coins = 0;
        begin(sold);
        buy(LocalStore::Outcome::Late);
        piggy.AddCoinToPiggy(1);
        const int saved = piggy.CurrCoin;
        buy(LocalStore::Outcome::Succeeds);
        EXPECT_EQ(LocalUser::Current.Coins, saved);
        ASSERT_EQ(piggy.CurrType, next);
        if (next != Finish) piggy.CurrCoin = 7;
        StartGame();
        Play(3);
        UIWindow::ClosePopUp();
        Play(1);
        EXPECT_EQ(LocalUser::Current.Coins, 2 * saved) << "he has paid twice";
        EXPECT_EQ(piggy.CurrType, next) << "the next one wasn't sold";
        EXPECT_EQ(piggy.CurrCoin, next == Finish ? 0 : 7);
    }

    // One that was lost while the payment was on its way is paid all the same, with what has come since.
    LocalUser::Current.Coins = 0;
    begin(Level1);
    const int sold = piggy.CurrCoin;
    buy(LocalStore::Outcome::Late);
    piggy.CurrCoin = piggy.GetMaxCoin();
    piggy.IsCanOpenPiggy();
    Player.Pass(8 * 86400);
    piggy.IsCanOpenPiggy();
    ASSERT_EQ(piggy.CurrCoin, 0);
    piggy.AddCoinToPiggy(1);
    const int since = piggy.CurrCoin;
    StartGame();
    Play(3);
    EXPECT_EQ(LocalUser::Current.Coins, sold + since);
    EXPECT_EQ(piggy.CurrType, Level2);
}

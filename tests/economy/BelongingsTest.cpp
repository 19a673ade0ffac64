/*
 * Follows items, coins, rewards and gift bags from being granted to being spent, stored, timed out
 * and reported. Grants go through the item manager and the wallet, directly or by way of
 * RewardGranter, and the tests then read counts, balances and stored keys. Start stands for a
 * restart and Pass lets time go by. Managers, catalogue, bag list and event handlers are shared,
 * so a test that changes the catalogue or the bags, or adds a handler or reporter, undoes that at
 * its end.
 */
#include "core/Analytics.h"
#include "economy/CurSkinPaymentInitor.h"
#include "economy/EconomyEvents.h"
#include "economy/PlayerFixture.h"
#include "economy/RewardFeatures.h"
#include "economy/RewardGranter.h"

namespace {

using enum PurchasedItem;
using Kind = GameUserItemManager::UserItemType;

class BelongingsTest : public PlayerFixture {
protected:
    PaymentManager& Wallet() { return PaymentManager::GetInstance(); }
};

// Writes down what is reported of resources.
class ResourceReports : public EventAnalytics {
public:
    // Keeps a reference, so the list must live as long as this object is installed.
    explicit ResourceReports(std::vector<std::string>& reports) : m_reports(reports) {}
    void ResourceEvent(int flow, const std::string& currency, float amount, const std::string& itemType,
                       const std::string& itemId) override {
        // Whatever isn't a Source counts as spent.
        const std::string sign = flow == static_cast<int>(GA::Flow::Source) ? "+" : "-";
        m_reports.push_back(sign + std::to_string(static_cast<int>(amount)) + " " + currency + " " + itemType);
    }

private:
    std::vector<std::string>& m_reports;
};

struct TestFeatures : RewardFeatures {
    TestFeatures() { Take(); }
    // Any piggy bank holds 100 gold here, whatever its number, which makes it easy to tell from
    // the content of a bag.
    GameRewards PiggyRewards(int) const override { return CapsConfig::TranslateStrToRewards("gold:100"); }
    void AddPetPoint(int points, const std::string&) override { PetPoints += points; }

    int PetPoints = 0;
};

}  // namespace

TEST_F(BelongingsTest, ItemsAreTakenFromWhatEndsFirst) {
    Items().AddItem(ItemInGame_Hammer, 1, "Test");
    Items().AddItem(ItemInGame_Hammer, 1, "Test", engine::TimeSpan::FromHours(48));
    Items().AddItem(ItemInGame_Hammer, 1, "Test", engine::TimeSpan::FromHours(24));
    Items().AddTemporaryPetItem(ItemInGame_Hammer, 1);
    Items().AddTemporaryFreeBoxItem(ItemInGame_Hammer, 1);
    // The unlimited one and the two timed ones make 3; in a level the pet's and the free box's are
    // added, which gives 5.
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Hammer), 3) << "lent items count in levels only";
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Hammer), 5);

    // The order of use: lent items first, then timed ones with the shorter time ahead, and
    // unlimited ones last.
    for (const Kind kind : {Kind::FreeBox, Kind::PetItem, Kind::Time, Kind::Time, Kind::Normal}) {
        EXPECT_EQ(Items().GetItem(ItemInGame_Hammer)->Type, kind);
        // One use draws on a single entry: 2 are refused even while 5 lie there in total, and
        // nothing is taken.
        EXPECT_FALSE(Items().UseItem(ItemInGame_Hammer, 2, "Test"));
        if (kind == Kind::Time) {
            // While both timed items are left, the one with 24 hours must be next, although it was
            // added after the one with 48.
            const int hours = Items().GetItemCountByItemType(Kind::Time) == 2 ? 24 : 48;
            EXPECT_EQ(Items().GetItem(ItemInGame_Hammer)->LeftTime().TotalHours(), hours);
        }
        EXPECT_TRUE(Items().UseItem(ItemInGame_Hammer, 1, "Test"));
    }
    EXPECT_FALSE(Items().UseItem(ItemInGame_Hammer, 1, "Test"));
    // With no timed item left, the key is removed instead of keeping an empty list.
    EXPECT_FALSE(DB::HasKey("TimerItems"));
}

TEST_F(BelongingsTest, CountsStopAtTheLargestNumber) {
    constexpr int Most = std::numeric_limits<int>::max();
    // 0 hours means without a time limit. In the second round the full count of the first is still
    // there, so the sum of both kinds must stop at the limit too.
    for (const int hours : {0, 24}) {
        Items().AddItem(ItemInGame_Hammer, Most, "Test", engine::TimeSpan::FromHours(hours));
        Items().AddItem(ItemInGame_Hammer, 5, "Test", engine::TimeSpan::FromHours(hours));
        EXPECT_EQ(Items().GetItemCount(ItemInGame_Hammer), Most);
    }
}

TEST_F(BelongingsTest, TimedItemsSurviveARestartAndRunOut) {
    Items().AddItem(ItemInGame_Resort, 2, "Test", engine::TimeSpan::FromHours(24));
    Items().AddItem(ItemInGame_Resort, 3, "Test");
    Start();
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Resort), 5);
    EXPECT_EQ(LocalUser::Current.FreeItems, DB::GetString("FreeItems"));

    std::vector<GameUserItemManager::GameUserItem> over;
    // The handler writes to a local variable and is removed again before the checks, so it can't
    // outlive this test.
    const int id = GameUserItemManager::OnItemTimeOut.Add(engine::Free([&](const auto& entries) { over = entries; }));
    Pass(25 * 3600);
    Timer::Advance(61);
    // Update is what notices the end and reports it: the 2 timed items are over after 25 hours,
    // while the 3 unlimited ones stay.
    Items().Update();
    GameUserItemManager::OnItemTimeOut.Remove(id);
    ASSERT_EQ(over.size(), 1u);
    EXPECT_EQ(over[0].Count, 2);
    EXPECT_EQ(Items().GetItemCount(ItemInGame_Resort), 3);
}

TEST_F(BelongingsTest, SomeItemsAreTimesOfTheirOwn) {
    // This item is kept as a running time, so its count stays 0 and the 3 doesn't multiply the 6
    // minutes.
    Items().AddItem(ItemPreGame_AddEatColor, 3, "Test", engine::TimeSpan::FromMinutes(6));
    EXPECT_EQ(Items().GetItemCount(ItemPreGame_AddEatColor), 0);
    Pass(150);
    // After 150 s, 3.5 of the 6 minutes are left. They count as 4, and with 6 more the limit ends
    // 600 s from here.
    ItemTimeLimitManager::Instance->SetItemTimeLimit(ItemPreGame_AddEatColor, engine::TimeSpan::FromMinutes(6));
    Pass(599);
    EXPECT_TRUE(ItemTimeLimitManager::Instance->IsItemLimitActive(ItemPreGame_AddEatColor));
    Pass(1);
    EXPECT_FALSE(ItemTimeLimitManager::Instance->IsItemLimitActive(ItemPreGame_AddEatColor));

    // Here the count does multiply: 2 times 3 hours are 6 hours of free hearts, still running one
    // second before their end.
    Items().AddItem(Item_InfiniteHeart, 2, "Test", engine::TimeSpan::FromHours(3));
    EXPECT_EQ(Items().GetItemCount(Item_InfiniteHeart), 2);
    Pass(6 * 3600 - 1);
    EXPECT_TRUE(HeartManager::IsFreeHeart());
}

TEST_F(BelongingsTest, CoinsAreGrantedRefusedAndStored) {
    // A negative grant is ignored: with it, the balance at the restart below would be 96 and not
    // 101.
    Wallet().AddCoins(-5, "Test");
    Wallet().AddCoins(200, "Test");
    EXPECT_FALSE(Wallet().ConsumeCoins(0, "Test"));
    EXPECT_FALSE(Wallet().ConsumeCoins(201, "Test"));
    int told = 0;
    const int id =
        EconomyEvents::CoinsAreSpent.Add(engine::Free([&](int count) { told = count * 1000 + Wallet().Coins(); }));
    EXPECT_TRUE(Wallet().ConsumeCoins(101, "Test"));
    EconomyEvents::CoinsAreSpent.Remove(id);
    EXPECT_EQ(told, 101200) << "the daily tasks hear of it before the balance changes";
    // A balance of 99 sets the mark for low coins, and 101 clears it.
    EXPECT_TRUE(DB::HasKey("LowCoinsTime"));
    Wallet().AddCoins(2, "Test");
    EXPECT_FALSE(DB::HasKey("LowCoinsTime"));
    Start();
    EXPECT_EQ(LocalUser::Current.Coins, 101);
    // The sum would overflow an int; it stops at the largest value.
    Wallet().AddCoins(std::numeric_limits<int>::max(), "Test");
    EXPECT_EQ(Wallet().Coins(), std::numeric_limits<int>::max());
}

TEST_F(BelongingsTest, TheCatalogueListsTheCoinPacks) {
    // Skin and channel decide which packs are listed, so both are set before InitPayment.
    GameEnviroment::Instance().CurSkin = SkinName::Dunmarra;
    GameEnviroment::Instance().ChannelName = "GooglePlay";
    CurSkinPaymentInitor::InitPayment();
    const auto packs = PaymentCatalogue::GetInstance().GetShopStoreCoinsPackage();
    ASSERT_EQ(packs.size(), 6u);
    EXPECT_EQ(packs[2]->AddMaxHeartCount, 6);
    EXPECT_EQ(packs[5]->ProductId, "com.kelvor.dunmarra.coins18000");
    EXPECT_EQ(PaymentCatalogue::GetInstance().GetPaymentSubItem(22), nullptr);
    // Number 3 is already taken by the listed packs, and a number can't be used twice.
    EXPECT_THROW(PaymentCatalogue::GetInstance().AddPaymentItem(3, "again", true), engine::Error);
    PaymentCatalogue::GetInstance().ClearCatalogue();
}

TEST_F(BelongingsTest, RewardListsAreGrantedEntryByEntry) {
    const int before = Wallet().Coins();
    // Must exist before the grant, since pet points are handed to it.
    TestFeatures features;
    // The entry item:5-2 is two hammers without a limit, and item:5-1-24 is one for 24 hours.
    RewardGranter::Grant(CapsConfig::TranslateStrToRewards("gold:30,item:5-2,petpoint:7,item:5-1-24"), "Test");
    EXPECT_EQ(Wallet().Coins(), before + 30);
    EXPECT_EQ(features.PetPoints, 7);
    EXPECT_EQ(Items().GetItemCountByItemType(ItemInGame_Hammer, Kind::Normal), 2);
    EXPECT_EQ(Items().GetItemCountByItemType(ItemInGame_Hammer, Kind::Time), 1);
}

TEST_F(BelongingsTest, BagsMayHoldBags) {
    // The bag list is shared, so the shipped one is kept here and put back at the end.
    const std::vector<GiftBag> shipped = CapsConfig::GiftBags;
    CapsConfig::GiftBags.clear();
    for (const auto& [id, rewards] :
         {std::pair(1, "gold:1,gift:2"), {2, "gold:10,gift:1,gift:17"}, {17, "gold:1000"}}) {
        CapsConfig::GiftBags.emplace_back().Id = id;
        CapsConfig::GiftBags.back().Rewards = CapsConfig::TranslateStrToRewards(rewards);
    }
    const TestFeatures features;
    const int before = Wallet().Coins();
    RewardGranter::Grant(CapsConfig::TranslateStrToRewards("gift:1"), "Test");
    // Bag 1 gives 1 and opens bag 2, which gives 10. Bag 1 isn't opened again, and 17 is a piggy
    // bank whose 100 come from TestFeatures instead of the 1000 listed: 1 + 10 + 100 = 111.
    EXPECT_EQ(Wallet().Coins(), before + 111) << "each bag once, and of a piggy bank what was saved in it";
    CapsConfig::GiftBags = shipped;
}

TEST_F(BelongingsTest, GainsAndSpendsAreReportedBySource) {
    Wallet().SubmitDataToAnalytics();  // what other tests have left
    std::vector<std::string> reports;
    Analytics::Events = std::make_unique<ResourceReports>(reports);
    // Coins without a source aren't reported, but they cover the spending below.
    Wallet().AddCoins(1000, "");
    Wallet().AddCoins(20, "Store");
    Wallet().ConsumeCoins(70, "Store");
    Wallet().ConsumeCoins(5, "Store");
    Items().AddItem(ItemInGame_Hammer, 2, "Store");
    Wallet().AddCoins(3, "Level");
    // The second round must add nothing, since submitting clears what has been summed up.
    for (int i = 0; i < 2; ++i) {
        Wallet().SubmitDataToAnalytics();
        Items().SubmitDataToAnalytics();
    }
    // Takes the reporter away before the list it refers to is gone.
    Analytics::Events = std::make_unique<EventAnalytics>();
    // Amounts are summed by source and direction: 70 + 5 = 75 spent in the Store, kept apart from
    // the 20 gained there.
    EXPECT_EQ(reports, (std::vector<std::string>{"-75 Coins Store", "+20 Coins Store", "+3 Coins Level",
                                                 "+2 ItemInGameHammer Store"}));
}

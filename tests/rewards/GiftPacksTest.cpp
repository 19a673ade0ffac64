#include "anim/AgileManager.h"
#include "core/BackEnd.h"
#include "economy/StoreFixture.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Files.h"
#include "engine/services/HttpCache.h"
#include "engine/services/Jobs.h"
#include "engine/services/Json.h"
#include "engine/services/Picture.h"
#include "rewards/GiftBagManager.h"
#include "rewards/GiftsOnMap.h"
#include "rewards/UIGift.h"
#include "rewards/Videos.h"
#include "ui/MapPopManager.h"
#include "ui/WindowFixture.h"

namespace {

using PopPos = GiftBagManager::PopPos;

struct LoggedIn : BackEnd {
    LoggedIn() { Take(); }
    KiiLoginState CurrLoginState() const override { return KiiLoginState::LoginSuccess; }
};

// A pack for everybody, for the map.
std::string Pack(int id, const std::string& more = "") {
    return R"({"Id":)" + std::to_string(id) +
           R"(,"Content":"gold:500,item:5-2","Active":true,"PayIndex":7,"Duration":24,"CD":24,"PopPosition":1,)"
           R"("PopMaxcount":5,"UIPopCount":2,"PayCount":-1,"HeartCount":-1)" +
           more + "}";
}

class GiftPacksTest : public PlayerFixture, public TestWindows {
protected:
    GiftPacksTest() {
        GlobalVars::RegDay = Now;
        GlobalVars::VersionUp = false;
    }

    GiftBagManager& Table(const std::string& packs, int64_t version = 0) {
        GiftBagManager& manager = BaseManager::Create<GiftBagManager>();
        manager.ApplyTable(engine::ParseJson("[" + packs + "]"), version);
        return manager;
    }
    // The pack that comes to the player; -1 for none.
    static int Pop(bool fromHud = false) {
        int shown = -1;
        GiftBagManager& manager = *GiftBagManager::Instance;
        manager.PopGift(PopPos::Login, engine::Free([&] { shown = manager.CurrentGift()->Id; }), fromHud);
        return shown;
    }
    bool IsFor(const std::string& bounds) {
        const GiftBagManager& manager = Table(Pack(1, bounds));
        return manager.MatchCondition(manager.Packs()[0], false);
    }

    LoggedIn Server;
    Videos Ads;
};

}  // namespace

TEST_F(GiftPacksTest, ComeWithTheirPictureOnceItIsThere) {
    const engine::TemporaryFolder folder;
    engine::Files::SetProfile(folder.Path());
    constexpr const char* Address = "https://play.example.org/pack.png";
    GiftBagManager& manager = Table(Pack(3, std::string(R"(,"ImgUrl":")") + Address + '"'));
    const engine::Pixels picture{2, 1, std::vector<uint8_t>(8, 255)};
    engine::HttpCache::WriteFile(engine::HttpCache::FileOf(Address),
                                 {.StatusCode = 200, .Message = "", .Headers = {}, .Data = engine::EncodePng(picture)});
    bool isShown = false;
    manager.PopGift(PopPos::Login, engine::Free([&] { isShown = true; }), false);
    EXPECT_FALSE(isShown) << "no frame waits for it";
    ASSERT_TRUE(engine::Jobs::Wait(10));
    engine::Jobs::Pump();
    EXPECT_TRUE(isShown);
    ASSERT_NE(manager.CurrentGift()->img, nullptr);
    EXPECT_EQ(manager.CurrentGift()->img->Width(), 2);
}

TEST_F(GiftPacksTest, AreMeantForSomePlayers) {
    LocalUser::Current.StageAvailableCount = 20;
    LocalUser::Current.Coins = 100;
    Pass(3.5 * 86400);  // a Friday
    const std::pair<const char*, bool> cases[] = {
        {R"(,"StageFrom":19)", true},
        {R"(,"StageFrom":20)", false},
        {R"(,"StageTo":20)", false},
        {R"(,"GoldFrom":99,"GoldTo":101)", true},
        {R"(,"GoldFrom":100)", false},
        {R"(,"PayCount":0)", true},
        {R"(,"PayCount":1)", false},
        {R"(,"HeartCount":0)", false},
        {R"(,"RegDay":3,"StopDay":3)", true},
        {R"(,"RegDay":4)", false},
        {R"(,"Week":6)", true},
        {R"(,"Week":1)", false},
        {R"(,"SpecialDate":"2026-12-25T18:00:00")", true},
        {R"(,"SpecialDate":"2026-12-24")", false},
        {R"(,"SpecialDate":"2000-12-24")", true},
    };
    for (const auto& [bounds, expected] : cases) EXPECT_EQ(IsFor(bounds), expected) << bounds;
}

TEST_F(GiftPacksTest, StayOnOfferForTheirTime) {
    Table(Pack(3));
    EXPECT_EQ(Pop(), 3);
    EXPECT_EQ(Pop(), 3);
    EXPECT_EQ(Pop(), -1) << "it came often enough by itself";
    EXPECT_EQ(Pop(true), 3);
    Pass(30 * 3600);
    Table(Pack(3) + "," + Pack(4));
    EXPECT_EQ(Pop(), 3) << "after a new start the same one is there";
    Pass(20 * 3600);
    GiftBagManager::Instance->Update();
    EXPECT_EQ(GiftBagManager::Instance->GetCurrent(PopPos::Login), nullptr);
}

TEST_F(GiftPacksTest, TheStoreListsItsOwnAndTheOneOnOffer) {
    Table(Pack(3) + "," + Pack(4, R"(,"StoreGift":true)"));
    EXPECT_EQ(GiftBagManager::Instance->GetStoreGifts().size(), 1u);
    EXPECT_EQ(Pop(), 3);
    EXPECT_EQ(GiftBagManager::Instance->GetStoreGifts().size(), 2u);
}

TEST_F(GiftPacksTest, ThoseThatNobodyWantsRetire) {
    const std::string once = R"(,"PopMaxcount":1)";
    Table(Pack(3, once));
    EXPECT_EQ(Pop(), 3);
    Pass(25 * 3600);
    GiftBagManager::Instance->Update();
    EXPECT_EQ(Pop(), -1);
    Table(Pack(3, once) + "," + Pack(4));
    EXPECT_EQ(Pop(), 4);
}

TEST_F(GiftPacksTest, ANewerTableEndsAllOffers) {
    Table(Pack(3), 5);
    EXPECT_EQ(Pop(), 3);
    Table(Pack(3), 5);
    EXPECT_NE(GiftBagManager::Instance->GetCurrent(PopPos::Login), nullptr);
    Table(Pack(3), 6);
    EXPECT_EQ(GiftBagManager::Instance->GetCurrent(PopPos::Login), nullptr);
}

TEST_F(GiftPacksTest, OneThatTheMapDropsMakesRoomForTheNext) {
    GiftsOnMap map;
    map.SetPending(true);
    MapPopManager::SetPopWindowInMap(Windows->GetUIWindow<UIGift>(), 5);
    MapPopManager::ClearMapPopWindow();
    EXPECT_FALSE(map.IsPending());
}

TEST_F(GiftPacksTest, ASoldOneIsNotOfferedAgainBehindItsNews) {
    AgileManager::Init();
    Table(Pack(3));
    ASSERT_EQ(Pop(), 3);
    auto& offer = *Windows->GetUIWindow<UIGift>();
    UIGift::popPos = PopPos::Login;
    offer.PopUp(false);
    Play(0.5);
    Windows->OpenByName("UIHeartFull")->PopUp(true);
    LocalUser::Current.HasBuyNewGiftBags.Set(3, 1);
    UIWindow::ClosePopUp();
    Play(1);
    EXPECT_FALSE(offer.Visible());
    AgileManager::Reset();
}

TEST_F(GiftPacksTest, ABadRowCostsOnlyItself) {
    Table(Pack(100) + "," + Pack(2, R"(,"Duration":"long")") + "," + Pack(4));
    ASSERT_EQ(GiftBagManager::Instance->Packs().size(), 1u);
    EXPECT_EQ(Pop(), 4);
}

TEST_F(GiftPacksTest, TheLastVideoWinsThePack) {
    Table(Pack(3, R"(,"PayIndex":-1,"Sale":3,"Price":10)"));
    Pop();
    GiftBagManager& packs = *GiftBagManager::Instance;
    for (int watched = 1; watched <= 2; ++watched) {
        packs.BuyGiftBag();
        EXPECT_EQ(packs.WatchCount(), watched);
        EXPECT_EQ(packs.AdsCDTime().TotalMinutes(), 10);
        EXPECT_EQ(LocalUser::Current.Coins, 0);
    }
    packs.BuyGiftBag();
    packs.BuyGiftBag();
    EXPECT_EQ(LocalUser::Current.Coins, 500) << "a second tap wins nothing";
    EXPECT_EQ(Items().GetItemCount(PurchasedItem::ItemInGame_Hammer), 2);
    EXPECT_EQ(Pop(true), -1) << "it isn't sold twice";
}

// Whoever pays gets the pack that he has paid for, also when the game ends before the goods come.
TEST_F(StoreTest, GiftPacksAreGrantedOnce) {
    const LoggedIn server;
    const auto offer = [] {
        BaseManager::Create<GiftBagManager>().ApplyTable(engine::ParseJson("[" + Pack(3) + "," + Pack(4) + "]"), 0);
        BaseManager::ReleaseReplaced();
    };
    GlobalVars::VersionUp = false;
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    offer();
    const auto buy = [this](LocalStore::Outcome outcome) {
        GiftBagManager::Instance->PopGift(PopPos::Login, {}, true);
        Store->SetOutcome(outcome);
        GiftBagManager::Instance->BuyGiftBag();
        Play(2);
        UIWindow::ClosePopUp();
    };
    for (const LocalStore::Outcome outcome : {LocalStore::Outcome::Cancelled, LocalStore::Outcome::Fails}) {
        buy(outcome);
        EXPECT_EQ(LocalUser::Current.Coins, 0);
        EXPECT_EQ(DB::GetString("GiftBagInPayment"), "") << "a later purchase of the product has nothing to do with it";
    }
    buy(LocalStore::Outcome::Late);
    EXPECT_EQ(LocalUser::Current.Coins, 0);
    // The goods come before the table does.
    BaseManager::Create<GiftBagManager>();
    BaseManager::ReleaseReplaced();
    StartGame();
    Play(2);
    EXPECT_EQ(LocalUser::Current.Coins, 500);
    const StoredList& bought = LocalUser::Current.HasBuyNewGiftBags;
    EXPECT_EQ(bought[3] + bought[4], 1);
    EXPECT_EQ(DB::GetString("GiftBagInPayment"), "");
}

// The subscription, with a product and a store of the test's own.
#include "core/DB.h"
#include "core/ServerFlag.h"
#include "economy/EconomyEvents.h"
#include "economy/ShopWindowFixture.h"
#include "economy/SubscribeManager.h"
#include "economy/UISubscribe.h"
#include "economy/UISubscribeReward.h"
#include "ui/MapPopManager.h"
#include "ui/UIMessageBox.h"

namespace {

constexpr int Product = static_cast<int>(PayIndex::Subscription1);

// Delivers at once.
class Seller : public PayImplement {
public:
    void Purchase(const std::string& productId, PurchaseMethod, const std::string&) override {
        ++Sold;
        // The time left is written before OnPurchased, so it can be read while the purchase is
        // being handled. The whole sale is over before this call returns.
        DB::SetLong("SubscriptionLeftTime_" + productId, 3600);
        PaymentManager::GetInstance().OnPurchased(productId, "", "sale");
    }
    // Turns true with the first sale, whatever product is asked about.
    bool CheckSubscribe(const std::string&) override { return Sold > 0; }
    bool IsFreeTrial(const std::string&) override { return true; }

    int Sold = 0;
};

// Has not reached its store yet.
class Caller : public PayImplement {
public:
    PayImplementState GetInitState() override { return PayImplementState::Initing; }
};

// Sets up a catalogue with one subscription and a Seller behind the payment manager. All of this
// lives in singletons, so TearDown has to put it back for the tests that follow.
class SubscriptionTest : public ShopWindowTest {
protected:
    void SetUp() override {
        ShopWindowTest::SetUp();
        GameEnviroment::Instance().OpenSubscribe = true;
        ServerFlag::Instance().LoadServerFlag("OpenSubscribe,1");
        GlobalVars::InitFinished = true;
        PaymentCatalogue& catalogue = PaymentCatalogue::GetInstance();
        catalogue.SetPayingMethod(PurchaseMethod::Platform_IAP);
        catalogue.AddPaymentItem(Product, "Sweet_Pass", "sweet.pass", "$4.99", 4.99f, 0, PurchaseMethod::Platform_IAP)
            .isSubscription = true;
        auto seller = std::make_unique<Seller>();
        // The manager takes ownership below, so this plain pointer is fetched first. It may be
        // used only while the manager keeps this Seller.
        Store = seller.get();
        PaymentManager::GetInstance().Init(std::move(seller));
        BaseManager::Create<SubscribeManager>();
    }
    void TearDown() override {
        PaymentManager::GetInstance().Init(std::make_unique<PayImplement>());
        PaymentCatalogue::GetInstance().ClearCatalogue();
        ServerFlag::Instance().LoadServerFlag("");
        GlobalVars::InitFinished = false;
        GameEnviroment::Instance() = {};
    }

    SubscribeManager& Pass() { return *SubscribeManager::Instance; }
    // Whether the offer waits for the player on the map.
    static bool TakeOffer() { return MapPopManager::GetMapPopWindow() != nullptr; }

    Seller* Store = nullptr;
};

}  // namespace

// A lost level waits behind such a purchase.
TEST_F(SubscriptionTest, WhereTheStoreIsNotConnectedTheGameHearsOfIt) {
    PaymentManager::GetInstance().Init(std::make_unique<Caller>());
    int off = 0;
    engine::Living life;
    // The handler writes to a local, so it is tied to life, which is declared after off and
    // therefore ends before it.
    EconomyEvents::PurchaseIsOff.Add(life.Tied([&off] { ++off; }));
    PaymentManager::GetInstance().Pay(Product, "Test", {});
    Play(1);
    Tap<UIMessageBox>("MidBtn");
    EXPECT_EQ(off, 1);
}

TEST_F(SubscriptionTest, IsOfferedToThoseWhoFail) {
    // The offer comes from the second failure in a row at the same stage. Stage 5 brings it on its
    // second and third failure; the 6 breaks the row, so the next 5 counts as a first one again.
    const std::pair<int, bool> failures[] = {{5, false}, {5, true}, {5, true}, {6, false}, {5, false}, {5, true}};
    for (const auto& [stage, isOffered] : failures) {
        Pass().PushWhenFail(stage);
        EXPECT_EQ(TakeOffer(), isOffered) << stage;
    }
    Pass().PushWhenNoHeart();
    EXPECT_TRUE(TakeOffer());
    Pass().PushWhenNoHeart();
    EXPECT_FALSE(TakeOffer()) << "once a day";
    // 86400 seconds are one day, after which the offer for missing hearts may come again.
    TestProfile::Pass(86400);
    Pass().PushWhenNoHeart();
    EXPECT_TRUE(TakeOffer());
    ServerFlag::Instance().LoadServerFlag("OpenSubscribe,0");
    Pass().PushSubscribeOnLogin();
    EXPECT_FALSE(TakeOffer());
}

TEST_F(SubscriptionTest, APurchaseGivesItsFirstRewardOnce) {
    Window<UISubscribe>().PopUp(false);
    Play(1);
    Tap<UISubscribe>("SubscribeBtn");
    // Tapped again before the payments are updated: two quick taps must still make one sale.
    Tap<UISubscribe>("SubscribeBtn");
    PaymentManager::GetInstance().Update();
    EXPECT_EQ(Store->Sold, 1);
    Play(1);
    EXPECT_TRUE(IsSeen<UISubscribeReward>("BoxBoard"));
    EXPECT_FALSE(HeartManager::IsFreeHeart());
    Tap<UISubscribeReward>("GetRewardBtn");
    // The second tap must not pay the reward twice, hence the item count of 1 below.
    Tap<UISubscribeReward>("GetRewardBtn");
    Play(1);
    EXPECT_FALSE(Window<UISubscribeReward>().Visible());
    EXPECT_EQ(Items().GetItemCount(PurchasedItem::Item_Challenge), 1);

    // After 20 * 60 = 1200 seconds the reward still holds, and one second more ends it. The
    // subscription itself, sold with 3600 seconds, goes on.
    TestProfile::Pass(20 * 60);
    EXPECT_TRUE(Pass().IsRewardItem());
    TestProfile::Pass(1);
    EXPECT_FALSE(Pass().IsRewardItem());
    EXPECT_TRUE(Pass().SubscribeValidity());
    // Two failures at one stage would bring the offer to a player without the subscription, so its
    // absence comes from owning it.
    Pass().PushWhenFail(5);
    Pass().PushWhenFail(5);
    EXPECT_FALSE(TakeOffer()) << "the player has it";

    LocalUser::Current.RemoveADS = 1;
    Pass().CancelSubscribe();
    EXPECT_EQ(LocalUser::Current.RemoveADS, 0);
    // Set again by hand to show whether a second cancel touches it. The first cancel clears the
    // value, the second must leave it alone.
    LocalUser::Current.RemoveADS = 1;
    Pass().CancelSubscribe();
    EXPECT_EQ(LocalUser::Current.RemoveADS, 1) << "once for each purchase";
}

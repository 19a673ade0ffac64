// Purchases with money, in a store that takes none.
#include "core/Analytics.h"
#include "core/TestFacts.h"
#include "economy/IAPManager.h"
#include "economy/StoreFixture.h"
#include "economy/StoreSetting.h"

namespace {

using Outcome = LocalStore::Outcome;

constexpr int Coins700 = 2, Coins1450 = 3, HeartPack = 9;

// Adds up the purchases that are reported.
class Accountant : public EventAnalytics {
public:
    explicit Accountant(int& cents) : m_cents(cents) {}
    void BusinessEvent(const Purchase& purchase) override { m_cents += purchase.Amount; }

private:
    int& m_cents;
};

using PurchasesTest = StoreTest;

// On Android no box holds the player.
struct WithoutBox : IAPManager {
    bool IsShowWaitUI() override { return false; }
};

}  // namespace

TEST_F(PurchasesTest, WhatIsPaidIsGrantedOnce) {
    Buy(Outcome::Fails, Coins700);
    Buy(Outcome::Cancelled, Coins700);
    EXPECT_EQ(Payments().Coins(), 0);
    Buy(Outcome::Succeeds, Coins1450);
    EXPECT_EQ(Payments().Coins(), 1450);
    EXPECT_EQ(HeartManager::MaxHeartCount, 6);
    EXPECT_EQ(LocalUser::Current.GameStatistics->MaxPurchase, 9.99f);

    // The game ends before the store hears that the goods are there, and before the game hears that they are paid.
    Buy(Outcome::Unheard, Coins700);
    Buy(Outcome::Late, Coins700);
    EXPECT_EQ(Payments().Coins(), 2150);
    for (int start = 0; start < 2; ++start) {
        StartGame();
        Play(2);
        UIWindow::ClosePopUp();
        EXPECT_EQ(Payments().Coins(), 2850);
        EXPECT_EQ(PaymentManager::PurchaseCount, 3);
    }
}

TEST_F(PurchasesTest, ABuyerGetsWhatWasBoughtAndNothingElse) {
    int bags = 0, others = 0, cents = 0;
    GameEnviroment::Instance().EnableGA = true;
    Analytics::Events = std::make_unique<Accountant>(cents);
    Buy(Outcome::Late, HeartPack, engine::Free([&] { ++bags; }));
    Buy(Outcome::Cancelled, Coins700, engine::Free([&] { ++others; }));
    const PaymentSubItem& pack = *PaymentCatalogue::GetInstance().GetPaymentSubItem(HeartPack);
    Payments().OnPurchased(pack.ProductId, "no receipt", "a");
    Payments().OnPurchased(pack.ProductId, "no receipt", "a");
    Play(1);
    EXPECT_EQ(bags, 1);
    EXPECT_EQ(others, 0);
    EXPECT_EQ(cents, 999);
    Analytics::Events = std::make_unique<EventAnalytics>();
    EXPECT_EQ(PaymentManager::PurchaseCount, 1);
}

// The player can ask again while he pays at a shop, which the store refuses.
TEST_F(PurchasesTest, AnotherTapLosesNoPurchaseThatIsStillPaid) {
    Payments().Init(std::make_unique<WithoutBox>());
    Screen.Windows->OpenByName("UIHeartFull")->PopUp(false);
    int granted = 0;
    const auto buy = [&](Outcome outcome) {
        Store->SetOutcome(outcome);
        Payments().BuyItem(Coins700, "Test", engine::Free([&] { ++granted; }));
    };
    buy(Outcome::Slow);
    buy(Outcome::Slow);
    Play(3);
    buy(Outcome::Fails);
    Play(20);
    EXPECT_EQ(granted, 1);
}

// He may be somewhere else when the payment comes.
TEST_F(PurchasesTest, WhatComesToAnotherWindowLeavesItInItsPlace) {
    Payments().Init(std::make_unique<WithoutBox>());
    Store->SetOutcome(Outcome::Slow);
    Payments().BuyCoins(Coins700, "Test");
    UIWindow& offer = *Screen.Windows->OpenByName("UIHeartFull");
    offer.PopUp(false);
    Play(14);
    EXPECT_EQ(Payments().Coins(), 700);
    EXPECT_TRUE(Screen.Windows->IsVisible("UIMessageBox"));
    UIWindow::ClosePopUp();
    Play(1);
    EXPECT_TRUE(offer.IsPopUp());
}

TEST_F(PurchasesTest, WithoutPurchasesTheGameOffersNone) {
    EXPECT_TRUE(Payments().CanPay());
    Store = nullptr;
    Payments().Init(MakeStore(PurchaseMethod::Platform_IAP));
    EXPECT_FALSE(Payments().CanPay());
    Payments().BuyCoins(Coins700, "Test");
    Play(0.5);
    EXPECT_TRUE(Screen.Windows->IsVisible("UIMessageBox"));
}

// The first row wins whose range holds the largest purchase; what isn't whole is left out.
TEST_F(PurchasesTest, WhoHasPaidMoreSeesOtherPacks) {
    TestTexts sent;
    sent.Texts["StoreSetting"] =
        "1 1 payment:0 money:1:2:3:4:5:6 money:1\n2 2 payment:0:9 money:1:2:3:4:5:6 money:1\n"
        "3 1 payment:0:5 money:1:2:3:4:5:6 money:3\n4 1 payment:0:20 money:6:5:4:3:2:0 money:4\n";
    const StoreSetting setting;
    for (const auto& [payment, row] : {std::pair(0.0f, 3), {4.99f, 3}, {5.0f, 4}})
        EXPECT_EQ(setting.Find(payment)->id, row);
    EXPECT_EQ(setting.Find(20), nullptr);
}

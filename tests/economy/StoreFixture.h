// A player, a screen, and a store that sells for money without taking any.
#pragma once

#include "economy/CurSkinPaymentInitor.h"
#include "economy/LocalStore.h"
#include "economy/PlayerFixture.h"
#include "ui/WindowFixture.h"

// The payment manager, the catalogue and the global game values outlive a test, so the constructor
// sets them and the destructor puts them back.
class StoreTest : public testing::Test {
protected:
    StoreTest() {
        GameEnviroment::Instance().CurSkin = SkinName::Dunmarra;
        GameEnviroment::Instance().ChannelName = "GooglePlay";
        CurSkinPaymentInitor::InitPayment();
        GlobalVars::InitFinished = true;
        // The members are built before this body runs, so m_folder is ready although it is
        // declared last.
        StartGame();
    }
    ~StoreTest() override {
        Payments().Init(std::make_unique<PayImplement>());
        PaymentCatalogue::GetInstance().ClearCatalogue();
        GlobalVars::InitFinished = false;
        GameEnviroment::Instance() = {};
    }

    PaymentManager& Payments() { return PaymentManager::GetInstance(); }
    // The store's books are opened anew, and the game hears of what it has not delivered.
    void StartGame() {
        // A second call in one test opens the same path, as when a player starts the game again.
        Store = std::make_unique<LocalStore>(m_folder.Path() / "store.json");
        Store->Take();
        Payments().Init(MakeStore(PurchaseMethod::Platform_IAP));
    }
    void Play(double seconds) {
        for (double time = 0; time < seconds; time += Screen.Frame) {
            // Payments go first in each frame, so the screen steps after them.
            Payments().Update();
            Screen.Play(Screen.Frame);
        }
    }
    void Buy(LocalStore::Outcome outcome, int payIndex, engine::Call callback = {}) {
        Store->SetOutcome(outcome);
        Payments().BuyCoins(payIndex, "Test", PurchaseMethod::None, std::move(callback));
        Play(2);
        // The sale gets two seconds, then the pop-up is closed and one more second runs before the
        // test looks.
        UIWindow::ClosePopUp();
        Play(1);
    }

    TestProfile Player;
    TestWindows Screen;
    std::unique_ptr<LocalStore> Store;

private:
    engine::TemporaryFolder m_folder;
};

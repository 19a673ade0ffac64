#include "economy/EconomyRoom.h"

#include "core/GameEnviroment.h"
#include "core/PurchaseFacts.h"
#include "core/StoreFront.h"
#include "economy/GrantedPurchases.h"
#include "economy/LocalData.h"
#include "economy/PaymentManager.h"
#include "economy/RewardGranter.h"
#include "economy/UIBaggage.h"
#include "economy/UIGetItem.h"
#include "economy/UIHeartFull.h"
#include "economy/UINewItem.h"
#include "economy/UINoMoreHearts.h"
#include "economy/UIStore.h"
#include "economy/UISubscribe.h"
#include "economy/UISubscribeReward.h"
#include "economy/UIUnlockItem.h"
#include "engine/scene/Localization.h"
#include "profile/PlayerRecord.h"
#include "ui/RewardReceiver.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

namespace {

class Purchases : public PurchaseFacts {
public:
    int Count() const override { return PaymentManager::PurchaseCount; }
    float InTotal() const override { return PaymentManager::PurchaseInTotal; }
};

class Granter : public RewardReceiver {
public:
    void Grant(const GameRewards& rewards, const std::string& source) override {
        RewardGranter::Grant(rewards, source);
    }
};

class Store : public StoreFront {
public:
    void PopUp(StoreTab tab, bool isSubWindow, const std::string& opener) override {
        if (GameEnviroment::Instance().HideStore != 0)
            return UIMessageBox::Show(engine::Localization::Get("StoreHided"), true);
        UIStore& store = *UIWindowManager::Singleton->GetUIWindow<UIStore>();
        store.SetOpener(opener);
        store.SetTab(tab);
        store.PopUp(isSubWindow);
    }
};

class EconomyRoom : public Room {
public:
    EconomyRoom() {
        m_purchases.Take();
        m_granter.Take();
        m_store.Take();
        GrantedPurchases::MergeWithCloud();
        PlayerRecord::WasRead.Add(Tied([] {
            LocalData::Load();
            LocalData::OpenNextStage();
        }));
        UIWindowManager::AddClass<UIBaggage>();
        UIWindowManager::AddClass<UIGetItem>();
        UIWindowManager::AddClass<UIHeartFull>();
        UIWindowManager::AddClass<UINewItem>();
        UIWindowManager::AddClass<UINoMoreHearts>();
        UIWindowManager::AddClass<UIStore>();
        UIWindowManager::AddClass<UISubscribe>();
        UIWindowManager::AddClass<UISubscribeReward>();
        UIWindowManager::AddClass<UIUnlockItem>();
    }

private:
    Purchases m_purchases;
    Granter m_granter;
    Store m_store;
};

}  // namespace

std::unique_ptr<Room> StartEconomy() {
    return std::make_unique<EconomyRoom>();
}

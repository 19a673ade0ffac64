#include "economy/EconomyRoom.h"

#include "core/PurchaseFacts.h"
#include "economy/PaymentManager.h"
#include "economy/RewardGranter.h"
#include "ui/RewardReceiver.h"

namespace {

class Purchases : public PurchaseFacts {
public:
    int Count() const override { return PaymentManager::PurchaseCount; }
    float InTotal() const override { return PaymentManager::PurchaseInTotal; }
};

class Granter : public RewardReceiver {
public:
    void Grant(const GameRewards& rewards) override { RewardGranter::Grant(rewards); }
};

class EconomyRoom : public Room {
public:
    EconomyRoom() {
        m_purchases.Take();
        m_granter.Take();
    }

private:
    Purchases m_purchases;
    Granter m_granter;
};

}  // namespace

std::unique_ptr<Room> StartEconomy() {
    return std::make_unique<EconomyRoom>();
}

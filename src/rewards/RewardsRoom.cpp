#include "rewards/RewardsRoom.h"

#include "cloud/CloudSyncManager.h"
#include "core/TextValues.h"
#include "economy/EconomyEvents.h"
#include "economy/RewardFeatures.h"
#include "rewards/ArchivementManager.h"
#include "rewards/DailyPresents.h"
#include "rewards/GiftsOnMap.h"
#include "rewards/PetManager.h"
#include "rewards/PiggyManager.h"
#include "rewards/PiggyOnMap.h"
#include "rewards/UIBuyPetPosition.h"
#include "rewards/UIDevilRewards.h"
#include "rewards/UIGift.h"
#include "rewards/UIGiftBag.h"
#include "rewards/UIGiftGuide.h"
#include "rewards/UIGiftTime.h"
#include "rewards/UIPetList.h"
#include "rewards/UIPiggyBreak.h"
#include "rewards/UIPiggyClear.h"
#include "rewards/UIPiggyEffect.h"
#include "rewards/UIPiggyInfo.h"
#include "rewards/UIPiggyPush.h"
#include "rewards/UIPiggyRule.h"
#include "rewards/UIUnlockPet.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

namespace {

// There are no pets before they have been loaded.
class Features : public RewardFeatures {
public:
    int HeartIntervalReduction() const override {
        return PetManager::Instance == nullptr ? 0 : PetManager::Instance->Skills.GetReduceHeartInterval();
    }
    void SellPiggy(int bag) override { Piggy().Sell(bag); }
    GameRewards PiggyRewards(int bag) const override { return Piggy().GetPaidRewards(bag); }
    void OpenPiggy(int bag) override { Piggy().OpenPaid(bag); }
    void AddPetPoint(int points, const std::string& source) override {
        if (PetManager::Instance != nullptr) PetManager::Instance->Points.AddPetPoint(points, source);
    }

private:
    // A payment that finds none comes again with the next start.
    static PiggyManager& Piggy() {
        if (PiggyManager::Instance == nullptr) throw engine::Error("there is no piggy bank");
        return *PiggyManager::Instance;
    }
};

// Neither of two devices has the better pets or achievements as a whole.
void MergeWithCloud() {
    CloudSyncManager::AddCustomerSyncMethod(
        "Pets", [](CloudGameUser& record) { PetManager::Instance->LoadServerPets(record.Pets); },
        [](CloudGameUser& record) { record.Pets = PetManager::Instance->GetBetterPetStr(record.Pets); });
    CloudSyncManager::AddCustomerSyncMethod(
        "PetInChallenge", [](CloudGameUser&) {},
        [](CloudGameUser& record) { record.PetInChallenge = Join(PetManager::Instance->PetsUsedInChallenge, ","); });
    CloudSyncManager::AddCustomerSyncMethod(
        "Archivements",
        [](CloudGameUser& record) { ArchivementManager::Instance->LoadServerData(record.Archivements); },
        [](CloudGameUser& record) {
            record.Archivements = ArchivementManager::Instance->GetBetterStr(record.Archivements);
        });
}

class RewardsRoom : public Room {
public:
    RewardsRoom() {
        m_features.Take();
        MergeWithCloud();
        UIWindowManager::AddClass<UIBuyPetPosition>();
        UIWindowManager::AddClass<UIDevilRewards>();
        UIWindowManager::AddClass<UIGift>();
        UIWindowManager::AddClass<UIGiftBag>();
        UIWindowManager::AddClass<UIGiftGuide>();
        UIWindowManager::AddClass<UIGiftTime>();
        UIWindowManager::AddClass<UIPetList>();
        UIWindowManager::AddClass<UIPiggyBreak>();
        UIWindowManager::AddClass<UIPiggyClear>();
        UIWindowManager::AddClass<UIPiggyEffect>();
        UIWindowManager::AddClass<UIPiggyInfo>();
        UIWindowManager::AddClass<UIPiggyPush>();
        UIWindowManager::AddClass<UIPiggyRule>();
        UIWindowManager::AddClass<UIUnlockPet>();
        MapVisit::Asks.Add(Tied(UIUnlockPet::Offer));
        EconomyEvents::PetItemUsed.Add(Tied([](PurchasedItem item) {
            if (PetManager::Instance != nullptr) PetManager::Instance->Power.UseCollectedPowerInGame(item);
        }));
    }

private:
    Features m_features;
    PiggyOnMap m_piggy;
    GiftsOnMap m_gifts;
    const std::unique_ptr<Room> m_dailyPresents = StartDailyPresents();
};

}  // namespace

std::unique_ptr<Room> StartRewards() {
    return std::make_unique<RewardsRoom>();
}

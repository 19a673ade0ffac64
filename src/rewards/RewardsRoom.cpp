#include "rewards/RewardsRoom.h"

#include "economy/EconomyEvents.h"
#include "economy/RewardFeatures.h"
#include "rewards/PetManager.h"
#include "rewards/UIGiftGuide.h"
#include "ui/UIWindowManager.h"

namespace {

// There are no pets before they have been loaded.
class Features : public RewardFeatures {
public:
    int HeartIntervalReduction() const override {
        return PetManager::Instance == nullptr ? 0 : PetManager::Instance->GetReduceHeartInterval();
    }
    void AddPetPoint(int points) override {
        if (PetManager::Instance != nullptr) PetManager::Instance->AddPetPoint(points);
    }
};

class RewardsRoom : public Room {
public:
    RewardsRoom() {
        m_features.Take();
        UIWindowManager::AddClass<UIGiftGuide>();
        EconomyEvents::PetItemUsed.Add(Tied([](PurchasedItem item) {
            PetObj* pet = PetManager::Instance == nullptr ? nullptr : PetManager::Instance->GetPetByItem(item);
            if (pet != nullptr) pet->collectPower = 0;
        }));
    }

private:
    Features m_features;
};

}  // namespace

std::unique_ptr<Room> StartRewards() {
    return std::make_unique<RewardsRoom>();
}

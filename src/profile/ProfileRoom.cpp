#include "profile/ProfileRoom.h"

#include "core/PlayerFacts.h"
#include "profile/LocalUser.h"

namespace {

class Player : public PlayerFacts {
public:
    int Coins() const override { return LocalUser::Current.Coins; }
    int StageAvailableCount() const override { return LocalUser::Current.StageAvailableCount; }
    int FinishedStageCount() const override { return LocalUser::Current.FinishedStageCount; }
    StatisticsData* Statistics() const override { return LocalUser::Current.GameStatistics.get(); }

    int HardLevel() const override { return LocalUser::Current.GetHardLevel(); }
    int PayLevel() const override { return LocalUser::Current.GetPayLevel(); }
    bool IsInPurchaseTest() const override { return LocalUser::Current.IAPTest_HideAd; }
    int TestStepChange() const override { return LocalUser::Current.IAPTest_StepChange; }
};

class ProfileRoom : public Room {
public:
    ProfileRoom() { m_player.Take(); }

private:
    Player m_player;
};

}  // namespace

std::unique_ptr<Room> StartProfile() {
    return std::make_unique<ProfileRoom>();
}

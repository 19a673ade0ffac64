// The chest is open. A video brings some coins more.
#pragma once

#include "events/UIEventReward.h"

class UIChasingReward : public UIEventReward {
public:
    UIChasingReward() : UIEventReward(PlacementID::chasingReward, true) {}

protected:
    GameRewards Due() const override;
    void Give(const GameRewards& rewards) override;
    void GiveBonus() override;
};

// The pets and the piggy bank, as the player's belongings ask them.
#pragma once

#include "engine/base/Role.h"
#include "leveldata/GameRewards.h"

class RewardFeatures : public engine::Role<RewardFeatures> {
public:
    // Seconds by which the player's pets shorten the wait for a heart.
    virtual int HeartIntervalReduction() const { return 0; }
    // The piggy bank that a gift bag stands for. The player begins to pay for it; what it gives when the payment comes;
    // and it has given that.
    virtual void SellPiggy(int /*bag*/) {}
    virtual GameRewards PiggyRewards(int /*bag*/) const { return {}; }
    virtual void OpenPiggy(int /*bag*/) {}
    virtual void AddPetPoint(int points, const std::string& source) {}
    virtual void AddStars(int stars) {}
};

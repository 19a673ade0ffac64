// The pets and the piggy bank, as the player's belongings ask them.
#pragma once

#include "engine/base/Role.h"
#include "leveldata/GameRewards.h"

class RewardFeatures : public engine::Role<RewardFeatures> {
public:
    // Seconds by which the player's pets shorten the wait for a heart.
    virtual int HeartIntervalReduction() const { return 0; }
    // What the present piggy bank holds.
    virtual GameRewards PiggyRewards() const { return {}; }
    // It has paid: the next one takes its place.
    virtual void OpenPiggy() {}
    virtual void AddPetPoint(int points, const std::string& source) {}
    virtual void AddStars(int stars) {}
};

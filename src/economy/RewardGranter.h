// Grants reward lists, entry by entry in their order. Name the source in GlobalVars::ResourceSource first.
#pragma once

#include <functional>

#include "leveldata/GameRewards.h"

class RewardGranter {
public:
    static void Grant(const GameRewards& rewards);

    // Pet points and stars belong to rooms above.
    static inline std::function<void(int points)> AddPetPoint = [](int) {};
    static inline std::function<void(int stars)> AddStars = [](int) {};

private:
    static void Grant(const GameRewards::RewardValue& reward);
};

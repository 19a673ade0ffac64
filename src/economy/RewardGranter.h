// Grants reward lists, entry by entry in their order. Name the source in GlobalVars::ResourceSource first.
#pragma once

#include <functional>
#include <vector>

#include "leveldata/GameRewards.h"

struct GiftBag;

class RewardGranter {
public:
    static void Grant(const GameRewards& rewards);
    // What a bag gives: its row's rewards, or what was saved in the piggy bank that it stands for.
    static GameRewards RewardsOf(const GiftBag& bag);

    // Pet points and stars belong to rooms above.
    static inline std::function<void(int points)> AddPetPoint = [](int) {};
    static inline std::function<void(int stars)> AddStars = [](int) {};

private:
    // `opened` are the bags that the rewards lie in.
    static void Grant(const GameRewards& rewards, std::vector<int>& opened);
    static void OpenBag(int id, std::vector<int>& opened);
};

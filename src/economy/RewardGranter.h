// Grants reward lists, entry by entry in their order. Name the source in GlobalVars::ResourceSource first.
#pragma once

#include <vector>

#include "leveldata/GameRewards.h"

struct GiftBag;

class RewardGranter {
public:
    static void Grant(const GameRewards& rewards);
    // What a bag gives: its row's rewards, or what was saved in the piggy bank that it stands for.
    static GameRewards RewardsOf(const GiftBag& bag);

private:
    // `opened` are the bags that the rewards lie in.
    static void Grant(const GameRewards& rewards, std::vector<int>& opened);
    static void OpenBag(int id, std::vector<int>& opened);
};

// Grants reward lists, entry by entry in their order. Name the source in GlobalVars::ResourceSource first.
#pragma once

#include <vector>

#include "leveldata/GameRewards.h"

struct GiftBag;

class RewardGranter {
public:
    static void Grant(const GameRewards& rewards);
    // The same rewards without bags: what lies in a bag stands in its place.
    static GameRewards Unpacked(const GameRewards& rewards);
    // It stands for a piggy bank that costs money.
    static bool IsPiggyBank(const GiftBag& bag);
    // What a bag gives: its row's rewards, or what was saved in the piggy bank that it stands for.
    static GameRewards RewardsOf(const GiftBag& bag);

private:
    static void Grant(const GameRewards::RewardValue& reward);
    // `opened` are the bags that the rewards lie in.
    static void Unpack(const GameRewards& rewards, std::vector<int>& opened, GameRewards& all);
    static void UnpackBag(int id, std::vector<int>& opened, GameRewards& all);
};

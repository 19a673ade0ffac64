// Whatever gives the player something gives it here: a list of rewards, entry by entry in its order.
//
//     UINewItem::Append(RewardGranter::Grant(rewards, "Daily"));
//     UINewItem::ShowItems();
#pragma once

#include <string>
#include <vector>

#include "leveldata/GameRewards.h"

struct GiftBag;

class RewardGranter {
public:
    // Answers what the player has got: what lies in a bag stands in its place. The source is what reports name.
    static GameRewards Grant(const GameRewards& rewards, const std::string& source);
    // The same rewards without bags: what lies in a bag stands in its place.
    static GameRewards Unpacked(const GameRewards& rewards);
    // The bag stands for a piggy bank that costs money.
    static bool IsPiggyBank(const GiftBag& bag);
    // What a bag gives: its row's rewards, or what was saved in the piggy bank that it stands for.
    static GameRewards RewardsOf(const GiftBag& bag);

private:
    static void GrantOne(const GameRewards::RewardValue& reward, const std::string& source);
    // `opened` are the bags that the rewards lie in.
    static void Unpack(const GameRewards& rewards, std::vector<int>& opened, GameRewards& all);
    static void UnpackBag(int id, std::vector<int>& opened, GameRewards& all);
};

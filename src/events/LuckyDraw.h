// The two wheels of twelve sectors, and how a sector is drawn: by weight, or for a player's first coins as a script has
// it. What a wheel looks like and how it turns is SpinDraw's.
#pragma once

#include <vector>

#include "core/Stored.h"
#include "leveldata/GameRewards.h"

struct ActivityLuckyDrawReward {
    int weight = 0;
    GameRewards rewards;
    bool isDrawAgain = false;  // its reward is a ticket for one more draw
    int goldWeight = 0;        // for those who have paid
    int sellPrice = 0;         // in coins
    bool isGoldBoard = false;
};

class LuckyDraw {
public:
    using Wheel = std::vector<ActivityLuckyDrawReward>;
    static constexpr size_t Sectors = 12;

    LuckyDraw();

    // Either one is empty where its table isn't whole.
    const Wheel& GetLuckyDrawRewardData() const { return m_luckyDrawRewards; }
    const Wheel& GetGgameEndLuckyDrawRewardData() const { return m_gameEndluckyDrawRewards; }

    // A sector of the lucky draw, by one column of weights or the other.
    int LuckyDrawRandVornic() const;
    int LuckyDrawRandVornicGold() const;
    // The column that this player draws from.
    int DrawSector() const;
    // For coins, of which so many draws were paid before.
    int DrawSectorForCoins(int drawsBefore) const;
    // The next sector of some written sequence, whose sectors count from 1. At its end another one begins.
    int LuckyDrawRand();
    // A sector of the wheel that may save a lost level.
    int LuckyDrawGameEndGold() const;

private:
    Wheel m_luckyDrawRewards, m_gameEndluckyDrawRewards;
    std::vector<std::vector<int>> m_luckyDrawRand;
    Stored<int> m_luckyDrawRandIndex{"ActivityLukyDrawRandIndex", -1};
    Stored<int> m_luckyDrawRandSecIndex{"ActivityLukyDrawRandSecIndex", -1};
};

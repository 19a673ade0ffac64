// What the tables say of a festival.
//
// The festival's own table has one row: the name that its stored values carry, the stage that opens it, its first and
// last day (month/day), the tables of its levels and map pages, the most energy, the seconds until a unit comes back
// and the price of one, and the table of its presents. Each of those has a row a level, a page or a present.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "core/Stored.h"
#include "events/YearlyDays.h"
#include "leveldata/GameRewards.h"

// The levels on one page of the map, from 1.
struct FestivalMap {
    int startLevel = 0, endLevel = 0;
};

// A present: for so many finished levels, or for so many stars.
struct FestivalReward {
    FestivalReward(const std::string& festivalName, int rewardLevel, GameRewards rewardItems);

    int rewardLevel;
    GameRewards rewardItems;
    Stored<bool> HadReward;

    bool IsSendRewards(int level) const { return !HadReward && level >= rewardLevel; }

    // The first one that is due; -1 for none.
    static int FirstDue(const std::deque<FestivalReward>& rewards, int level);
    static bool AreAllTaken(const std::deque<FestivalReward>& rewards);
};

struct FestivalTables {
    static constexpr int MostLevels = 10;  // that the maps have places for

    std::string festivalName;
    int openLevel = 0;
    YearlyDays days;
    int maxEnergyCount = 0, energyInterval = 0, energyPrice = 0;
    std::vector<std::string> stages;  // the file of each level
    std::vector<FestivalMap> maps;
    std::string rewardTable;

    // Throws where something is missing that the festival can't be without.
    static FestivalTables LoadActivityConfig(const std::string& table);
    static std::deque<FestivalReward> LoadActivityRewards(const std::string& table, const std::string& festivalName);
};

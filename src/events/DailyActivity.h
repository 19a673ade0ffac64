// What a day asks the player to collect, by a calendar: each amount that is reached brings a reward. Every day begins
// anew.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/AppFlow.h"
#include "core/PuzzleEnums.h"
#include "core/Stored.h"
#include "engine/base/Life.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

class DailyActivity {
public:
    struct ActivityDailyData {
        int id = 0;
        std::set<TAppFlow> gameModes;  // in which it counts
        TBlockColor color = TBlockColor::None;
        std::vector<int> nums;  // the amounts
        std::vector<GameRewards> rewards;
    };

    DailyActivity();

    void CheckDailyActivityDate();
    // So many of a kind were cleared in a level.
    void AddEatBlock(TBlockColor kind, int count);
    // Null where the day has none.
    const ActivityDailyData* GetCurrentDailyActivity() const;
    int DailyActivityProgress() const { return m_dailyActivityProgress; }
    int DailyActivityRewardProgress() const { return m_dailyActivityRewardGetProgress; }
    bool IsDailyActivityRewardAvailable();
    bool IsDailyActivityFinished() const;
    // Gives the next reward while it flies from the starts, one for each of its entries. False where none is due.
    bool GetDailyActivityReward(const std::vector<engine::Object>& starts, engine::Call landed);

private:
    std::map<int, ActivityDailyData> m_dailyActivityDatas;
    std::map<std::string, int> m_dailyActivities;  // by day
    Stored<int> m_dailyActivityProgress{"ActivityDailyProgress"};
    Stored<std::string> m_dailyActivityDate{"ActivityDailyDate"};
    Stored<int> m_dailyActivityRewardGetProgress{"ActivityRewardGetProgress"};
};

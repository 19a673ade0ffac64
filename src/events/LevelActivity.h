// Seven days from the day on which the player comes to a certain stage, each with a reward for whoever has finished so
// many stages. A day that was missed can be opened again for coins. Days count from 1.
#pragma once

#include <string>
#include <vector>

#include "core/Stored.h"
#include "engine/base/Life.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

class LevelActivity {
public:
    static constexpr int MAX_LEVEL = 7;
    struct ActivityLevel {
        int level = 0;        // stages to be finished
        int restartGold = 0;  // coins
        GameRewards rewards;
    };

    LevelActivity();

    // Begins where it is time, and looks which days can be taken now.
    void RefreshLevelState();
    int GetLevelCurrentDay() const;
    // Until the next day: "07:59:03".
    std::string GetLevelTimeRest() const;
    const ActivityLevel* GetLevelData(int day) const;

    bool IsLevelAvailabelByDay(int day) const;
    bool CanGetRewardByDay(int day) const { return IsDay(day) && m_levelCanGet[Place(day)] == 1; }
    int GetRewardCount() const;
    // Gives a day's reward while it flies. False where it can't be taken.
    bool GetLevelReward(int day, engine::Object start, engine::Call landed);
    // False where the day needn't be opened; without enough coins the store opens.
    bool LevelRestart(int day);

private:
    bool IsDay(int day) const { return day >= 1 && day <= static_cast<int>(m_levelActivities.size()); }
    static size_t Place(int day) { return static_cast<size_t>(day - 1); }
    bool HasGot(int day) const;

    std::vector<ActivityLevel> m_levelActivities;
    StoredList m_levelRestart{"ActivityLevelRestart", MAX_LEVEL};
    StoredList m_levelCanGet{"ActivityLevelCanGet", MAX_LEVEL};
};

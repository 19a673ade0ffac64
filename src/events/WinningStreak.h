// Wins in a row of new stages. On the days on which it runs, a level of the newest stage begins with special pieces,
// more of them after each win. The streak is staked when such a level begins: a win gives it back, raised, and
// everything else loses it.
#pragma once

#include <vector>

#include "core/BaseManager.h"
#include "core/PuzzleEnums.h"
#include "core/Stored.h"

class WinningStreak : public Manager<WinningStreak> {
public:
    struct RewardData {
        TBlockColor color = TBlockColor::None;  // the target that stands for a kind of special piece
        int count = 0;
    };
    struct WinningStreakData {
        int openLevel = 0;
        std::vector<int> activeDays;                       // on which it begins; Sunday is 0
        int activeDuration = 0;                            // hours from the midnight of such a day
        std::vector<std::vector<RewardData>> rewardDatas;  // by level - 1
    };

    WinningStreak();

    // Whether it runs now; that changes at midnight.
    bool IsActive() {
        CheckActive();
        return isActive;
    }
    engine::TimeSpan GetActiveCountDown() const;

    // 0 to as many as there are rewards.
    Stored<int> CurrentLevel{"Win_Key_Current_Level"};
    // What the running level has at stake; 0 for nothing.
    int TempLevel = 0;
    bool HasStake() { return IsActive() && TempLevel > 0; }
    // The player has left before his first move.
    void ReturnStake() { CurrentLevel = TempLevel; }

    // A level begins: places its special pieces, and takes the stake.
    void AddRewards();
    // A level was won; what it opens isn't open yet. Raises the streak where that counts.
    void RweardLevelUp();
    // The player sees what he has reached.
    void NoteSeen() { m_isRaised = false; }
    bool IsRaised() const { return m_isRaised; }

private:
    void LoadConfig();
    void ShowBoard();
    void CheckActive();
    // Whether the level is played for it.
    static bool LevelCounts();
    void FillBoard() const;
    engine::DateTime EndOf(engine::DateTime start) const { return start.AddHours(data.activeDuration); }

    WinningStreakData data;  // without rewards where there is no table
    bool isActive = false;
    Stored<bool> m_isRaised{"Win_Key_Is_Raised"};                         // and the player has yet to see it
    Stored<engine::DateTime> LastActiveDate{"Win_Key_Last_Active_Long"};  // the midnight on which it began
    engine::DateTime currentDate;                                         // of the last check
};

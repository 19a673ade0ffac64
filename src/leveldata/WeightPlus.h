// Easy play: when a player lost the newest stage four times or more on one day, the colours that it asks for, or else a
// few others, come up more often the next time the player starts it on a later day. It helps once a day, and only
// players of a test group.
#pragma once

#include <vector>

#include "core/PuzzleEnums.h"
#include "core/Stored.h"

class StageData;

class WeightPlus {
public:
    static WeightPlus& Instance();

    // Whether easy play applies to the level that is about to be played, if that is the newest stage. To be asked of
    // each level, since it forgets that the last one was made easier.
    bool CanChangeWeight(const StageData& data);
    // The easier colours to draw from. Uses up the day's help; ask only after a true answer of CanChangeWeight.
    std::vector<TBlockColor> GetEasyWeight(StageData& data);

    // The newest stage was lost.
    void SaveFailInfo(int stage);
    // Reports a won level, if it was made easier.
    void LogWin();
    void LogUsed();

private:
    WeightPlus() = default;

    // The counted failures: how many of which stage on which day.
    Stored<engine::DateTime> lastFailDate{"WeightPlusFailDate"};
    Stored<int> failTimes{"WeightPlusFailTimes"};
    Stored<int> failStage{"WeightPlusFailStage"};
    Stored<engine::DateTime> firstPlayDate{"WeightPlusFirstDate"};  // when it helped last
    bool usedWeightPlus = false;                                    // in the level that is played now
};

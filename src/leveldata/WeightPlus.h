// Easy play: when a player lost the newest stage four times or more on one day, a few colours come up more often the
// next time the player starts it on a later day. It helps once a day, and only players of a test group.
#pragma once

#include <vector>

#include "engine/base/DateTime.h"
#include "leveldata/PuzzleEnums.h"

class StageData;

class WeightPlus {
public:
    // Made on first use, with what the key store holds.
    static WeightPlus& Instance();

    // Reads the stored values again.
    void Init();

    // Whether easy play applies to the level that is about to be played.
    bool CanChangeWeight(const StageData& data);
    // The easier colours to draw from. Uses up the day's help; ask only after a true answer of CanChangeWeight.
    std::vector<TBlockColor> GetEasyWeight(StageData& data);

    void SaveFailInfo(int stage);
    // Reports a won level, if it was made easier.
    void LogWin();
    void LogUsed();

private:
    WeightPlus() { Init(); }

    // The counted failures: how many of which stage on which day. All three are stored.
    void SetFails(engine::DateTime day, int times, int stage);
    void SetFirstPlayDate(engine::DateTime day);

    engine::DateTime lastFailDate;
    int failTimes = 0;
    int failStage = 0;
    engine::DateTime firstPlayDate;  // when it helped last
    bool usedWeightPlus = false;     // in the level that is played now
};

// What waits for the player along the road: the rows of the table "LevelRewards".
#pragma once

#include <map>
#include <string>

#include "leveldata/GameRewards.h"

struct LevelRewards {
    std::string spriteName;  // on the board by the road
    std::string describe;    // the key of its description
    GameRewards rewards;     // granted on arrival; empty for a board that only tells
};

class LevelRewardTable {
public:
    // Boards at gates stand under the gate's stage and this.
    static constexpr int GateKey = 1000;

    // Reads the table. A row that can't be read is logged and skipped.
    void Load();
    // The row of a stage, or of a gate; null where there is none.
    const LevelRewards* Find(int key) const;

private:
    std::map<int, LevelRewards> m_rows;
};

// The boxes of boosters that the third and the fifth level of a run bring, where the title has them in place of coins.
#pragma once

#include "leveldata/GameRewards.h"

struct ChallengeBoxes {
    static constexpr int Levels[] = {2, 4};  // from 0

    // The box of that level, from 0; -1 for none.
    static int BoxOf(int level);
    // What lies in the box of that level this time; nothing where it has none.
    static GameRewards Draw(int level);
};

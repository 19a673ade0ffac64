// Time bombs: every move counts them down, and one that reaches 0 loses the level.
#pragma once

#include "play/LevelPart.h"

class TimeBombTurns : private LevelPart {
public:
    explicit TimeBombTurns(GameLogic& logic) : LevelPart(logic) {}

    void ProcessTimeBombCountDown();
    // The continue offer gives them more moves, or lets them go off; answers how long that plays.
    void AddTimeBombCountDownStep(int step);
    float PlayTimeBombBombedAnimation();
};

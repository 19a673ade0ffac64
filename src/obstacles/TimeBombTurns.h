// Time bombs: every move counts them down, and one that reaches 0 loses the level.
#pragma once

#include "obstacles/BoardTurn.h"

class TimeBombTurns : private BoardTurn {
public:
    explicit TimeBombTurns(GameLogic& logic) : BoardTurn(logic) {}

    void ProcessTimeBombCountDown();
    // The continue offer gives them more moves, or lets them go off; answers how long that plays.
    void AddTimeBombCountDownStep(int step);
    float PlayTimeBombBombedAnimation();
};

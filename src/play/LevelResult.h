// How a level has ended.
#pragma once

#include "core/GameRuntimeStatistics.h"

// Why a level was lost.
enum class TGameFailReason : int {
    None,
    ScoreNotEnough,
    TimeBombIsBombed,
    StepLimit,
    CanNotRestore,  // the shuffle found no board with a move
    StepLimitAndTimeBombIsBombed,
    QuitBySelf,
};

struct LevelResult {
    bool IsWon = false;
    int Stars = 0;  // 1 to 3 of a won level
    int Score = 0;
    TGameFailReason Reason = TGameFailReason::None;
    GameRuntimeStatistics Run = {};
};

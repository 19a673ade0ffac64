// The outcome of a level, and all that it changes in the player's record: progress, best stars and score, counters,
// reports.
#pragma once

struct LevelResult {
    bool IsWon = false;
    int Stars = 0;  // 1 to 3 of a won level

    // The level is one of the road: not one from a file, nor of a festival.
    static bool IsStage();
    // Books the level that has just ended. Once a level, before any window tells of it, so that a game that ends
    // meanwhile keeps what was won.
    static LevelResult Book();
};

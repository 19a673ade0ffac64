// How the level that the player has chosen, or plays, presents itself on the windows around it.
#pragma once

#include <string>

struct LevelLook {
    // "Level 12"; a riddle's levels have names of their own.
    static std::string Name();
    static bool IsRiddle();
    // A stage that is marked on the map as a hard one.
    static bool IsHard();
};

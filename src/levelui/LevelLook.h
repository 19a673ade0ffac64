// How the level that the player has chosen, or plays, presents itself on the windows around it.
#pragma once

#include <string>

#include "engine/scene/Object.h"

class UIWindow;

struct LevelLook {
    // "Level 12"; a riddle's levels have names of their own.
    static std::string Name();
    static bool IsRiddle();
    // A stage that is marked on the map as a hard one.
    static bool IsHard();
    // The ribbon behind its name.
    static const char* TitleBoard();
    // The new player's way to the next box, which stands below the windows before and after a level; null without one.
    static UIWindow* GiftGuide();
    // Puts a template on the board of a window while the level is a riddle's.
    static void Decorate(engine::Object board, const std::string& riddleTemplate);
    // The board itself, which one title changes for hard stages.
    static const char* Board();
};

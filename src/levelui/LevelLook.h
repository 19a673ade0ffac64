// How the kind of the chosen level shows on the windows around it.
#pragma once

#include <string>

#include "engine/scene/Object.h"

struct LevelLook {
    // Puts on the board of a window what its kind of level wears there.
    static void Decorate(engine::Object board, const std::string& window);
    // The board itself, which one title changes for hard stages.
    static const char* Board();
};

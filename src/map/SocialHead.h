// A player's picture, wherever one is shown: a head of the game, or one that is downloaded. See
// assets/windows/Parts/Head.xml.
#pragma once

#include <string>

#include "engine/scene/Object.h"

struct SocialHead {
    // `picture` is the number of a head of the game, an address, or empty.
    static void Show(engine::Object head, const std::string& picture);
};

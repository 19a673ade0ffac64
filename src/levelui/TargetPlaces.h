// Where the collect targets stand in the head of a level. Each title has places of its own, by their number.
#pragma once

#include <array>

#include "engine/scene/Object.h"

struct TargetPlaces {
    // Puts the first `count` counters of the board in their places. Titles whose board has stored layouts take one of
    // these, which hides all that belongs to the targets.
    static void Apply(engine::Object board, const std::array<engine::Object, 4>& counters, int count);
    // The layout that the template has stored for so many; false where it has none.
    static bool ApplyGroup(engine::Object board, int count);
};

// The game's own heads, from which a player chooses his. A window has the first one in its template.
#pragma once

#include <array>
#include <functional>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"

namespace HeadChoice {

constexpr int Count = 6;

// Puts the others beside and below it. The action gets the place of the chosen one, from 0.
std::array<engine::Object, Count> Make(engine::Object first, int columns, engine::Vector2 step,
                                       const std::function<void(int)>& choose);

}  // namespace HeadChoice

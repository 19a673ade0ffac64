// What a festival's levels show on the windows after them, where the road's levels show hearts.
#pragma once

#include "engine/scene/Object.h"

class FestivalActivity;

struct FestivalLook {
    // On the result: what a loss has cost, and one way on. Without a festival, that of the road again.
    static void OnResult(engine::Object window, const FestivalActivity* festival);
    // On the question whether to give up: what it will cost.
    static void OnQuestion(engine::Object window, const FestivalActivity& festival);
};

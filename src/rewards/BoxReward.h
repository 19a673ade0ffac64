// A reward that comes out of a box, in a cell of Parts/GiftReward.
#pragma once

#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

namespace BoxReward {

// Shows what it is, how many, and how long it lasts.
void Show(engine::Object cell, const GameRewards::RewardValue& reward);

}  // namespace BoxReward

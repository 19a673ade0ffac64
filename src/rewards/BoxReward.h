// A reward that comes out of a box.
#pragma once

#include <string>

#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

namespace BoxReward {

// Its picture in the atlas of single pictures; empty where the reward has none.
std::string IconOf(const GameRewards::RewardValue& reward);
// Shows what it is, how many, and how long it lasts, in a cell of Parts/GiftReward.
void Show(engine::Object cell, const GameRewards::RewardValue& reward);

}  // namespace BoxReward

// One reward in a cell of a window. The template of such cells is Parts/RewardCell.
#pragma once

#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

// Shows what it is, how many or for how long, and a clock where it runs out.
void RefreshReward(engine::Object cell, const GameRewards::RewardValue& reward);

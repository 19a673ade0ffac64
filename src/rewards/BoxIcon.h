// The picture of a reward that comes out of a box.
#pragma once

#include <string>

#include "leveldata/GameRewards.h"

// Its name in the atlas of single pictures; empty where the reward has none.
std::string BoxIconOf(const GameRewards::RewardValue& reward);

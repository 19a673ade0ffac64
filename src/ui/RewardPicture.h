// What rewards look like: the names of their pictures in the atlas of single pictures.
#pragma once

#include <string>

#include "leveldata/GameRewards.h"

namespace RewardPicture {

// The reward is a time instead of a thing: free hearts, or free use of a booster.
bool IsTime(const GameRewards::RewardValue& reward);
// Empty where the reward has no picture.
std::string Of(const GameRewards::RewardValue& reward);

// How long it lasts, for a label: "3h" or "30m".
std::string TimeOf(const GameRewards::RewardValue& reward);

}  // namespace RewardPicture

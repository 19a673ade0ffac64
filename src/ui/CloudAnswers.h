// Answers of the back end that the boxes of this room hand on. The cloud gives them.
#pragma once

// What became of a reward code.
enum class RewardState : int { CodeHasBeenUsed, GetRewardSuccess, CodeNotExist, SeverError, UnLogin };

// The rule of a reward code.
struct CloudReward;

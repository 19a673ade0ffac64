// Answers of the back end that the boxes of this room hand on. The cloud gives them.
#pragma once

// How far the log-in to the back end has come.
enum class KiiLoginState : int { UnLogin, LoginFailed, Logining, LoginSuccess, OffLine };

// What became of a reward code.
enum class RewardState : int { CodeHasBeenUsed, GetRewardSuccess, CodeNotExist, SeverError, UnLogin };

// The rule of a reward code.
class CloudReward;

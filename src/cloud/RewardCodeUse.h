// Redeems reward codes. The back end takes each code once an account. What is sent is kept on the device until the
// reward has been granted, so that an answer that was lost, or the game's end, costs nobody his reward: he enters the
// code again.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "ui/CloudAnswers.h"

namespace RewardCodeUse {

// The answer comes once. With GetRewardSuccess, whoever gets it grants the reward at once. The rule is null where the
// code has none.
using Answer = engine::Callback<void(RewardState state, const CloudReward* reward)>;
void OpenRewardCode(const std::string& code, const Answer& answer);

}  // namespace RewardCodeUse

// Codes that the operator publishes. The back end knows what a code gives and marks it as used; the reward is granted
// here, and the player is told.
#pragma once

#include <string>

#include "ui/CloudAnswers.h"

class RewardCodes {
public:
    // Sends a code, with the wait box until the answer comes.
    static void Send(const std::string& code);
    // The rule is null where the code has none.
    static void OnAnswer(RewardState state, const CloudReward* reward);
};

// The end of all full-screen ads, for money.
#pragma once

#include <string>

#include "engine/base/Life.h"

namespace RemoveAdsOffer {

// The title sells it, and the player doesn't have it.
bool IsOpen();
// The report and the action follow when it is paid.
void Buy(const std::string& report, engine::Call then = {});
// The button at the side of the map, and what was paid in an earlier run.
void Start();

}  // namespace RemoveAdsOffer

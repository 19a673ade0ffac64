// What is reported of ads, and counted for that: how many were seen today, and what the player did first.
#pragma once

#include <string>

#include "ads/AdTypes.h"

namespace AdReports {

// To both analytics, whatever the build reports otherwise: "admob:InitStart".
void Design(const std::string& event);
// An error of that kind of ad: `last` is the engine time of the last one that was reported in full.
void Error(const std::string& network, AdType type, double& last);
void Clicked(AdType type);
void Played(AdType type);
// The player has earned the reward of a video.
void Watched();
// A long video has ended without one.
void WatchedForNothing();

}  // namespace AdReports

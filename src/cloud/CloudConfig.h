// The configuration texts that came from the back end, by name. They win over those that the game has built in.
#pragma once

#include <string>

#include "engine/base/OrderedMap.h"

struct CloudConfig {
    engine::OrderedMap<std::string, std::string> LocalMap;
};

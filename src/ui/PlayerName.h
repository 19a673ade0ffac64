// Names of other players, as every window, the map and levels show them.
#pragma once

#include <string>
#include <string_view>

// The name as it can be shown in a line, or stand within a text: players write what they like, and their names may tear
// a line apart, colour it, or never end. A long one ends with "…".
std::string PlayerName(std::string_view name);

// Names of other players, as every window, the map and levels show them.
#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Label.h"

// The name as it can be shown in a line, or stand within a text: players write what they like, and their names may tear
// a line apart, colour it, or never end. A long one ends with "…". A Chinese letter takes two columns. Letters that the
// game has no picture of are left out.
std::string PlayerName(std::string_view name, int mostColumns = 20);
// On a label, a name is cut before its letters become too small.
void ShowPlayerName(const engine::Ref<engine::Label>& label, std::string_view name);

// What the level editor says to whoever draws, in the line over the board.
#pragma once

#include <string>
#include <vector>

#include "core/GlobalVars.h"
#include "engine/scene/Localization.h"

inline void ShowEditorHint(const std::string& key, const std::vector<std::string>& values = {}) {
    GlobalVars::EditStageModeStr = engine::Localization::Format(engine::Localization::Get(key), values);
}

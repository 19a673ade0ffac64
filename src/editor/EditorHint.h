// What the level editor says to whoever draws, in the line over the board: how the brush in hand works, or for once
// what came of the last step.
#pragma once

#include <string>
#include <vector>

#include "boardview/BoardOverlays.h"
#include "engine/scene/Localization.h"

class EditorHint {
public:
    // Stays as long as the brush. An empty key says nothing.
    static void ForBrush(const std::string& key) {
        s_brush = key.empty() ? key : engine::Localization::Get(key);
        EndNotice();
    }
    // Stays until the next step.
    static void Notice(const std::string& key, const std::vector<std::string>& values = {}) {
        BoardOverlays::EditStageModeStr = engine::Localization::Get(key, values);
    }
    static void EndNotice() { BoardOverlays::EditStageModeStr = s_brush; }

private:
    static inline std::string s_brush;
};

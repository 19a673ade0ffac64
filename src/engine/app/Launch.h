// How a run of the program is started, as "key=value" words on the command line or in a script.
#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"

namespace engine {

struct Launch {
    std::filesystem::path Profile;  // profile=DIR; empty: the user's own
    int Width = 0, Height = 0;      // size=640x1136, in pixels; 0: what fits the desktop
    std::optional<DateTime> Now;    // now=2026-12-22T10:00:00, local time
    std::optional<int> Seed;        // seed=7, of the random source
    bool ReadsAhead = false;        // textures=on: without a display they also come and go as on one
    // Everything else: build settings by their names.
    OrderedMap<std::string, std::string> Settings;

    // Throws where a word isn't understood.
    static Launch Read(std::span<const std::string> words);
};

}  // namespace engine

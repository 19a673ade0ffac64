// How long what plays by name lasts. The rules ask it, with a screen or without one, since the stored animations are
// files like any other.
#pragma once

#include <filesystem>
#include <string_view>

#include "engine/base/ByName.h"

class AnimationLengths {
public:
    // Reads them from the folder of assets.
    explicit AnimationLengths(const std::filesystem::path& assets);
    // Seconds that the stored animation of that name takes, or else the clip. Throws where there is neither.
    float Of(std::string_view name) const;

private:
    engine::ByName<float> m_seconds;
};

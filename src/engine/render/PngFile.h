// Reads and writes PNG files.
#pragma once

#include <filesystem>

#include "engine/render/Texture.h"

namespace engine {

// Throws when the file is missing or broken.
Pixels ReadPng(const std::filesystem::path& file);
// Width and height without reading the picture; throws like ReadPng.
std::pair<int, int> ReadPngSize(const std::filesystem::path& file);
void WritePng(const std::filesystem::path& file, const Pixels& pixels);

}  // namespace engine

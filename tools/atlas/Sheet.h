#pragma once

#include "Manifest.h"

// Draws the pictures of a family whose name contains one of `words` (all of them without words), with their names,
// on the board's floor, for people to look at together.
void WriteSheet(const Manifest& manifest, DrawingReader& drawings, const std::vector<std::string>& words,
                const std::filesystem::path& file);

// Writes sounds into files as the game plays them.
#pragma once

#include <filesystem>

#include "Synthesizer.h"

// Writes FOLDER/NAME.ogg.
void WriteSound(const Recording& recording, const std::filesystem::path& folder, const std::string& name);

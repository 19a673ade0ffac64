// Writes sounds into files as the game plays them.
#pragma once

#include <filesystem>

#include "Synthesizer.h"

// Writes FOLDER/NAME.wav, or NAME.ogg where the sound is longer than a second: that is smaller, but takes a moment
// until it can be heard.
void WriteSound(const Recording& recording, const std::filesystem::path& folder, const std::string& name);

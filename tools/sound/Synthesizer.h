// Turns a recipe's voices into sound.
#pragma once

#include <vector>

#include "Recipe.h"

constexpr int SampleRate = 44100;

struct Recording {
    std::vector<float> Left;
    std::vector<float> Right;
};

// Renders the score at its loudness. A loop's last notes ring on into its beginning. No sample exceeds 0.95.
Recording Render(const Score& score);

// Loudness in dB: of the loudest tenth of a second, or of the whole loop.
double MeasureLoudness(const Recording& recording, bool loop);

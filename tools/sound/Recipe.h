// A recipe of sounds: voices that play at fixed times, or a tune in notation. assets/README.md describes the form.
#pragma once

#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

// A value that may glide from one number to another while its voice plays.
struct Glide {
    double From = 0;
    double To = 0;
};

enum class Wave { Sine, Triangle, Square, Saw, Noise, Fm, Pluck, Bell, Glass, Wood, Flute };

// One sounding note. Times are in seconds, pitches and filters in Hz.
struct Voice {
    Wave Shape = Wave::Sine;
    Glide Pitch{440, 440};
    double At = 0;
    double Length = 0.3;
    double Attack = 0.002;
    double Decay = 0.15;    // time in which it falls to a tenth; 0 holds the volume
    double Release = 0.01;  // fade at its end
    double Volume = 1;
    double Pan = 0;    // -1 left, 1 right
    Glide Low{0, 0};   // low-pass, 0 for none
    Glide High{0, 0};  // high-pass, 0 for none
    double Ratio = 2;  // Fm: the modulator's pitch in units of the voice's, and its strength
    double Depth = 2;
    double Vibrato = 0;  // in semitones, five times a second
};

// One sound that a recipe makes.
struct Score {
    std::string Name;
    std::vector<Voice> Voices;
    double Length = 0;  // of the loop; 0 for a sound that simply ends
    double Loudness = -17;
    double Reverb = 0;
};

class RecipeError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The sounds of a recipe file. Throws RecipeError with file and line.
std::vector<Score> ReadRecipe(const std::filesystem::path& file);

// What the game asks of the machine it runs on.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Math.h"

namespace engine::Device {

enum class Platform { Linux, Android, Apple };

// Values that a test or a scripted run sets in place of the machine's own.
struct Replacements {
    std::optional<float> BatteryLevel;
    std::optional<int> MemoryMegabytes;
    std::optional<std::string> Language;
    std::optional<std::string> Model;
    std::optional<Vector3> Acceleration;
};
void Replace(Replacements replacements);

Platform CurrentPlatform();
// From 0 to 1; 1 without a battery.
float BatteryLevel();
int MemoryMegabytes();
std::string Model();
// Which way the device is pulled, in multiples of gravity: x to its right, y to its top, z out of its screen. Zero
// where nothing measures it.
Vector3 Acceleration();
// Two letters, lower case, and a region where the system names one: "en", "pt-BR".
std::string SystemLanguage();

// A random text that stays the same for as long as the game is installed; it lives in the secret store.
std::string Id();

// Turns on what only the development editor may do. Off at start.
void SetDevelopmentEditor(bool on);
bool IsDevelopmentEditor();

// Whether a browser can show it: a whole http or https address.
bool IsWebAddress(const std::string& address);
// Shows a web address in the user's browser. Answers whether it was one and could be handed on. A program
// that runs without a screen only remembers it.
bool OpenAddress(const std::string& address);
std::string LastOpenedAddress();

// Whether somebody can see the program.
bool HasScreen();
void KeepScreenAwake(bool awake);

}  // namespace engine::Device

#include "engine/services/Device.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <memory>

#include <SDL.h>

#include "engine/services/Codec.h"
#include "engine/services/SecretStore.h"

namespace engine {

namespace {

Device::Replacements s_replacements;
bool s_developmentEditor = false;
std::string s_lastAddress;

}  // namespace

void Device::Replace(Replacements replacements) {
    s_replacements = std::move(replacements);
}

Device::Platform Device::CurrentPlatform() {
#if defined(__ANDROID__)
    return Platform::Android;
#elif defined(__APPLE__)
    return Platform::Apple;
#else
    return Platform::Linux;
#endif
}

float Device::BatteryLevel() {
    if (s_replacements.BatteryLevel) return *s_replacements.BatteryLevel;
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent < 0 ? 1.0f : static_cast<float>(percent) / 100;
}

int Device::MemoryMegabytes() {
    return s_replacements.MemoryMegabytes.value_or(SDL_GetSystemRAM());
}

std::string Device::Model() {
    if (s_replacements.Model) return *s_replacements.Model;
    std::string model;
    std::getline(std::ifstream("/sys/devices/virtual/dmi/id/product_name"), model);
    return model.empty() ? SDL_GetPlatform() : model;
}

Vector3 Device::Acceleration() {
    if (s_replacements.Acceleration) return *s_replacements.Acceleration;
    static SDL_Sensor* const sensor = [] {
        SDL_Sensor* found = nullptr;
        if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return found;
        for (int i = 0; i < SDL_NumSensors() && found == nullptr; ++i)
            if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) found = SDL_SensorOpen(i);
        return found;
    }();
    float force[3];  // that holds it up, so against gravity
    if (sensor == nullptr || SDL_SensorGetData(sensor, force, 3) != 0) return {};
    return Vector3(force[0], force[1], force[2]) / -SDL_STANDARD_GRAVITY;
}

std::string Device::SystemLanguage() {
    if (s_replacements.Language) return *s_replacements.Language;
    const std::unique_ptr<SDL_Locale, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(), SDL_free);
    if (!locales || locales->language == nullptr) return "en";
    return std::string(locales->language) + (locales->country == nullptr ? "" : std::string("-") + locales->country);
}

std::string Device::Id() {
    constexpr std::string_view Name = "deviceid";
    std::string id = SecretStore::Get(Name);
    if (!id.empty()) return id;
    id = Codec::ToHexadecimal(Codec::RandomBytes(16));
    SecretStore::Set(Name, id);
    return id;
}

void Device::SetDevelopmentEditor(bool on) {
    s_developmentEditor = on;
}
bool Device::IsDevelopmentEditor() {
    return s_developmentEditor;
}

// No blanks, no control characters, nothing that reads as an option.
bool Device::IsWebAddress(const std::string& address) {
    std::string scheme = address.substr(0, address.find("//"));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
    return (scheme == "http:" || scheme == "https:") && address.size() > scheme.size() + 2 &&
           std::all_of(address.begin(), address.end(),
                       [](unsigned char letter) { return letter > ' ' && letter != 127; });
}

bool Device::OpenAddress(const std::string& address) {
    if (!IsWebAddress(address)) return false;
    s_lastAddress = address;
    return !HasScreen() || SDL_OpenURL(address.c_str()) == 0;
}

std::string Device::LastOpenedAddress() {
    return s_lastAddress;
}

bool Device::HasScreen() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver != nullptr && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

void Device::KeepScreenAwake(bool awake) {
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

}  // namespace engine

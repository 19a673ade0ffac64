#include "engine/app/SoundBank.h"

#include <fstream>

#include <SDL_mixer.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Files.h"

namespace engine {

namespace {

constexpr double LongestSound = 10;  // seconds; the rest is music, which is streamed

// From a WAV file's head.
double LengthOfWav(const std::filesystem::path& file) {
    constexpr int HeaderSize = 44, RatePlace = 28;
    char header[HeaderSize] = "";
    std::ifstream(file, std::ios::binary).read(header, HeaderSize);
    uint32_t bytesPerSecond = 0;
    std::memcpy(&bytesPerSecond, header + RatePlace, sizeof bytesPerSecond);
    std::error_code ignored;
    return double(std::filesystem::file_size(file, ignored) - HeaderSize) / std::max(bytesPerSecond, 1u);
}

// The last page of a compressed one counts the samples up to its end.
double LengthOfOgg(const std::filesystem::path& file) {
    constexpr int SampleRate = 44100;
    constexpr size_t CountPlace = 6;
    const std::string bytes = Files::ReadExisting(file);
    const size_t page = bytes.rfind("OggS");
    int64_t samples = 0;
    if (page != bytes.npos && page + CountPlace + sizeof samples <= bytes.size())
        std::memcpy(&samples, &bytes[page + CountPlace], sizeof samples);
    return double(samples) / SampleRate;
}

SoundEffect Measure(const std::filesystem::path& file) {
    return {file, file.extension() == ".ogg" ? LengthOfOgg(file) : LengthOfWav(file), nullptr};
}

}  // namespace

void SoundEffect::Free::operator()(Mix_Chunk* samples) const {
    Mix_FreeChunk(samples);
}

void SoundBank::SetFolder(std::filesystem::path folder) {
    Clear();
    m_folder = std::move(folder);
}

std::filesystem::path SoundBank::FindFile(const std::string& name) const {
    for (const char* ending : {".ogg", ".wav"}) {
        std::filesystem::path file = m_folder / (name + ending);
        std::error_code ignored;
        if (std::filesystem::exists(file, ignored)) return file;
    }
    return {};
}

SoundBank::Effects SoundBank::ReadAll(const std::filesystem::path& folder) {
    Effects effects;
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
        const std::filesystem::path& file = entry.path();
        if (file.extension() != ".ogg" && file.extension() != ".wav") continue;
        Guard("sound", [&] {
            SoundEffect effect = Measure(file);
            if (effect.Length > LongestSound) return;
            effect.Samples.reset(Mix_LoadWAV(file.c_str()));
            if (!effect.Samples) throw Error(file.string() + ": " + Mix_GetError());
            effects.emplace(file.stem().string(), std::move(effect));
        });
    }
    return effects;
}

void SoundBank::Unpack() {
    m_unpacking = std::async(std::launch::async, ReadAll, m_folder);
}

bool SoundBank::IsReady() {
    if (!m_unpacking.valid()) return true;
    if (m_unpacking.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    m_effects = m_unpacking.get();
    return true;
}

void SoundBank::Clear() {
    m_unpacking = {};
    m_effects.clear();
}

const SoundEffect* SoundBank::Find(const std::string& name) {
    const auto [place, isNew] = m_effects.try_emplace(name);
    SoundEffect& effect = place->second;
    if (isNew) {
        if (const std::filesystem::path file = FindFile(name); !file.empty())
            effect = Measure(file);
        else
            Log::ErrorOnce("no sound " + name);
    }
    return effect.File.empty() ? nullptr : &effect;
}

}  // namespace engine

#include "engine/app/SoundBank.h"

#include <SDL_mixer.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Files.h"

namespace engine {

namespace {

constexpr double LongestSound = 10;  // seconds; the rest is music, which is streamed

// In seconds: the last page counts the samples up to its end.
double LengthOf(const std::filesystem::path& file) {
    constexpr int SampleRate = 44100;
    constexpr size_t CountPlace = 6;
    const std::string bytes = Files::ReadExisting(file);
    const size_t page = bytes.rfind("OggS");
    int64_t samples = 0;
    if (page != bytes.npos && page + CountPlace + sizeof samples <= bytes.size())
        std::memcpy(&samples, &bytes[page + CountPlace], sizeof samples);
    return double(samples) / SampleRate;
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
    std::filesystem::path file = m_folder / (name + ".ogg");
    std::error_code ignored;
    return std::filesystem::exists(file, ignored) ? file : std::filesystem::path();
}

SoundBank::Effects SoundBank::ReadAll(const std::filesystem::path& folder) {
    Effects effects;
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
        const std::filesystem::path& file = entry.path();
        if (file.extension() != ".ogg") continue;
        Guard("sound", [&] {
            SoundEffect effect{file, LengthOf(file), nullptr};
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
            effect = {file, LengthOf(file), nullptr};
        else
            Log::Missing("no sound " + name);
    }
    return effect.File.empty() ? nullptr : &effect;
}

}  // namespace engine

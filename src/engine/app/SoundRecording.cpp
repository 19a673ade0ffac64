#include "engine/app/SoundRecording.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include <SDL.h>
#include <SDL_mixer.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

constexpr int SampleRate = 44100, Channels = 2;

// The library only reads sounds while a device is open; this one is silent.
void OpenReader() {
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    if (Mix_QuerySpec(nullptr, nullptr, nullptr) == 0 &&
        Mix_OpenAudio(SampleRate, AUDIO_S16SYS, Channels, SampleRate) != 0)
        throw Error(std::string("sounds can't be read: ") + Mix_GetError());
}

}  // namespace

float Soften(float sample) {
    constexpr float Knee = 0.75f, Room = 0.99f - Knee;
    const float size = std::abs(sample);
    return size <= Knee ? sample : std::copysign(Knee + Room * std::tanh((size - Knee) / Room), sample);
}

SoundRecording::SoundRecording(const std::filesystem::path& file) : m_stream(file, std::ios::binary) {
    if (!m_stream) throw Error("can't write " + file.string());
    OpenReader();
    WriteHead();
}

SoundRecording::~SoundRecording() {
    m_stream.seekp(0);
    WriteHead();
}

void SoundRecording::WriteHead() {
    const auto put = [this](auto number) { m_stream.write(reinterpret_cast<const char*>(&number), sizeof number); };
    constexpr uint16_t FrameSize = Channels * sizeof(int16_t);
    constexpr uint32_t HeadSize = 36, FormatSize = 16;
    m_stream.write("RIFF", 4);
    put(HeadSize + m_frames * FrameSize);
    m_stream.write("WAVEfmt ", 8);
    put(FormatSize);
    put(uint16_t{1});  // plain samples
    put(uint16_t{Channels});
    put(uint32_t{SampleRate});
    put(uint32_t{SampleRate * FrameSize});
    put(FrameSize);
    put(uint16_t{8 * sizeof(int16_t)});
    m_stream.write("data", 4);
    put(m_frames * FrameSize);
}

const SoundRecording::Samples& SoundRecording::SamplesOf(const std::filesystem::path& sound) {
    const auto [place, isNew] = m_sounds.try_emplace(sound);
    if (!isNew) return place->second;
    const std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk(Mix_LoadWAV(sound.c_str()), Mix_FreeChunk);
    if (!chunk) throw Error(sound.string() + ": " + Mix_GetError());
    const auto* samples = reinterpret_cast<const int16_t*>(chunk->abuf);
    place->second.assign(samples, samples + chunk->alen / sizeof(int16_t));
    return place->second;
}

void SoundRecording::Write(double seconds, std::span<const Part> parts) {
    m_written += seconds;
    const auto end = static_cast<uint32_t>(std::lround(m_written * SampleRate));
    const size_t count = size_t{end - m_frames} * Channels;
    std::vector<float> mixed(count);
    for (const Part& part : parts) {
        const Samples& sound = SamplesOf(part.Sound);
        size_t place = static_cast<size_t>(std::lround(part.From * SampleRate)) * Channels;
        for (size_t i = 0; i < count && !sound.empty(); ++i, ++place) {
            if (place >= sound.size() && !part.Repeats) break;
            mixed[i] += static_cast<float>(sound[place % sound.size()] * part.Level);
        }
    }
    Samples heard(count);
    std::ranges::transform(mixed, heard.begin(),
                           [](float sample) { return static_cast<int16_t>(Soften(sample / INT16_MAX) * INT16_MAX); });
    m_stream.write(reinterpret_cast<const char*>(heard.data()), std::streamsize(count * sizeof(int16_t)));
    m_frames = end;
}

}  // namespace engine

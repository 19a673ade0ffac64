// What a run lets hear, mixed into a WAV file by the game's clock. It needs no device, and the run may be faster than
// time.
#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <span>
#include <vector>

namespace engine {

// Many sounds together may be louder than a device can play: what comes near its limit, 1, is bent below it. A plain
// cut would crackle.
float Soften(float sample);

class SoundRecording {
public:
    explicit SoundRecording(const std::filesystem::path& file);
    // Completes the file.
    ~SoundRecording();
    SoundRecording(const SoundRecording&) = delete;

    struct Part {
        std::filesystem::path Sound;
        double From = 0;  // second of the sound
        double Level = 1;
        bool Repeats = false;
    };
    // Writes what these sound like together for so long.
    void Write(double seconds, std::span<const Part> parts);

private:
    using Samples = std::vector<int16_t>;  // left and right in turn

    const Samples& SamplesOf(const std::filesystem::path& sound);
    void WriteHead();

    std::ofstream m_stream;
    std::map<std::filesystem::path, Samples> m_sounds;
    double m_written = 0;  // seconds
    uint32_t m_frames = 0;
};

}  // namespace engine

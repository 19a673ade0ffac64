// The short sounds of a folder by name. With a device all are unpacked ahead, so that each starts in the frame that
// asks for it.
#pragma once

#include <filesystem>
#include <future>
#include <memory>
#include <string>
#include <unordered_map>

struct Mix_Chunk;

namespace engine {

struct SoundEffect {
    struct Free {
        void operator()(Mix_Chunk* samples) const;
    };
    std::filesystem::path File;
    double Length = 0;  // seconds
    std::unique_ptr<Mix_Chunk, Free> Samples;
};

class SoundBank {
public:
    void SetFolder(std::filesystem::path folder);
    // Of a sound or a tune; empty where there is none.
    std::filesystem::path FindFile(const std::string& name) const;

    // Unpacks the sounds for the device that has been opened; another thread does it.
    void Unpack();
    // False while it does.
    bool IsReady();
    // Before the device closes.
    void Clear();

    // Null where there is no such sound, which is logged once.
    const SoundEffect* Find(const std::string& name);

private:
    using Effects = std::unordered_map<std::string, SoundEffect>;
    static Effects ReadAll(const std::filesystem::path& folder);

    std::filesystem::path m_folder;
    Effects m_effects;
    std::future<Effects> m_unpacking;
};

}  // namespace engine

#include "engine/app/Sound.h"

#include <fstream>
#include <future>
#include <unordered_map>
#include <vector>

#include <SDL_mixer.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Files.h"

namespace engine {

namespace {

constexpr int Channels = 32;
constexpr int SampleRate = 44100;

struct ChunkDeleter {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
};
struct MusicDeleter {
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

using Chunk = std::unique_ptr<Mix_Chunk, ChunkDeleter>;

struct Effect {
    Chunk chunk;
    std::future<Chunk> unpacked;  // of a compressed one, by another thread
    double length = 0;
    bool found = false;
};

// A loudness that moves evenly to where it is wanted.
struct Fade {
    double level = 1, wanted = 1, speed = 0;

    void Start(double to, double seconds) {
        wanted = to;
        speed = seconds > 0 ? 1 / seconds : 0;
        if (speed == 0) level = to;
    }
    // Answers whether it has just arrived.
    bool Advance(double seconds) {
        if (level == wanted) return false;
        const double step = speed * seconds;
        level = level < wanted ? std::min(wanted, level + step) : std::max(wanted, level - step);
        return level == wanted;
    }
};

struct PlayingEffect {
    std::string name;
    int channel = -1;  // -1 without a device
    double left = 0;   // seconds
    bool paused = false;
};

struct SoundState {
    std::filesystem::path folder;
    bool device = false;
    bool effectsEnabled = true, musicEnabled = true;
    std::unordered_map<std::string, Effect> effects;
    std::vector<PlayingEffect> playing;
    std::vector<std::string> unpacking;  // start as soon as they can

    std::string music;  // empty: none
    std::unique_ptr<Mix_Music, MusicDeleter> track;
    bool musicPaused = false;
    Fade musicFade;  // to the end of the track
    bool stopping = false;

    Fade pauseFade;  // of what is being paused or resumed
    double lastUpdate = 0;
};

SoundState& State() {
    static SoundState state;
    return state;
}

std::filesystem::path FindFile(const std::string& name) {
    for (const char* ending : {".ogg", ".wav"}) {
        std::filesystem::path file = State().folder / (name + ending);
        std::error_code ignored;
        if (std::filesystem::exists(file, ignored)) return file;
    }
    return {};
}

// In seconds, from a WAV file's head.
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
    constexpr size_t CountPlace = 6;
    const std::string bytes = Files::ReadExisting(file);
    const size_t page = bytes.rfind("OggS");
    int64_t samples = 0;
    if (page != bytes.npos && page + CountPlace + sizeof samples <= bytes.size())
        std::memcpy(&samples, &bytes[page + CountPlace], sizeof samples);
    return double(samples) / SampleRate;
}

Chunk Unpack(const std::filesystem::path& file) {
    Chunk chunk(Mix_LoadWAV(file.c_str()));
    if (!chunk) Log::Error(std::string("sound: ") + Mix_GetError());
    return chunk;
}

Effect& Load(const std::string& name) {
    const auto [place, isNew] = State().effects.try_emplace(name);
    Effect& effect = place->second;
    if (!isNew) return effect;
    const std::filesystem::path file = FindFile(name);
    if (file.empty()) {
        Log::ErrorOnce("no sound " + name);
        return effect;
    }
    effect.found = true;
    const bool isCompressed = file.extension() == ".ogg";
    effect.length = isCompressed ? LengthOfOgg(file) : LengthOfWav(file);
    if (!State().device) return effect;
    if (isCompressed)
        effect.unpacked = std::async(std::launch::async, Unpack, file);  // longer than a frame may wait
    else
        effect.chunk = Unpack(file);
    return effect;
}

void Start(const std::string& name, const Effect& effect) {
    SoundState& state = State();
    int channel = -1;
    if (state.device) {
        if (!effect.chunk) return;
        channel = Mix_PlayChannel(-1, effect.chunk.get(), 0);
        if (channel < 0) return;  // so many sounds at once that nobody misses one
        Mix_Volume(channel, MIX_MAX_VOLUME);
        std::erase_if(state.playing, [&](const PlayingEffect& other) { return other.channel == channel; });
    }
    state.playing.push_back({name, channel, effect.length, false});
}

void StartUnpacked() {
    SoundState& state = State();
    if (state.pauseFade.wanted == 0) return;
    std::erase_if(state.unpacking, [&](const std::string& name) {
        Effect& effect = state.effects.at(name);
        if (effect.unpacked.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
        effect.chunk = effect.unpacked.get();
        Start(name, effect);
        return true;
    });
}

void SetMusicLevel() {
    const SoundState& state = State();
    if (state.device) Mix_VolumeMusic(int(MIX_MAX_VOLUME * state.musicFade.level * state.pauseFade.level));
}

void EndMusic() {
    SoundState& state = State();
    if (state.track) Mix_HaltMusic();
    state.track.reset();
    state.music.clear();
    state.stopping = state.musicPaused = false;
}

// The faded-out channels and the track stand still.
void HoldPaused() {
    SoundState& state = State();
    if (!state.device) return;
    for (const PlayingEffect& effect : state.playing)
        if (effect.paused) Mix_Pause(effect.channel);
    if (state.musicPaused) Mix_PauseMusic();
}

}  // namespace

void Sound::SetFolder(std::filesystem::path folder) {
    State().folder = std::move(folder);
    State().unpacking.clear();
    State().effects.clear();
}

void Sound::OpenDevice() {
    if (State().device) return;
    Mix_Init(MIX_INIT_OGG);  // before another thread needs it
    if (Mix_OpenAudio(SampleRate, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
        Log::Info(std::string("no sound device: ") + Mix_GetError());
        return;
    }
    Mix_AllocateChannels(Channels);
    State().effects.clear();
    State().device = true;
}

void Sound::CloseDevice() {
    SoundState& state = State();
    if (!state.device) return;
    EndMusic();
    Mix_HaltChannel(-1);
    state.playing.clear();
    state.unpacking.clear();
    state.effects.clear();
    state.device = false;
    Mix_CloseAudio();
}

void Sound::Play(const std::string& name) {
    SoundState& state = State();
    if (!state.effectsEnabled || name.empty()) return;
    const Effect& effect = Load(name);
    if (!effect.found) return;
    // Two at the same moment would only be louder.
    for (const PlayingEffect& other : state.playing)
        if (other.name == name && other.left == effect.length && !other.paused) return;
    if (std::ranges::find(state.unpacking, name) != state.unpacking.end()) return;
    if (effect.unpacked.valid())
        state.unpacking.push_back(name);
    else
        Start(name, effect);
}

void Sound::PlayMusic(const std::string& name) {
    SoundState& state = State();
    if (!state.musicEnabled) return;
    EndMusic();
    if (name.empty()) return;
    const std::filesystem::path file = FindFile(name);
    if (file.empty()) Log::ErrorOnce("no music " + name);
    state.music = name;
    state.musicFade = {};
    if (state.pauseFade.wanted == 0) HoldPaused();  // what was paused before stays so
    state.pauseFade = {};
    if (!state.device || file.empty()) return;
    state.track.reset(Mix_LoadMUS(file.c_str()));
    if (!state.track) {
        Log::ErrorOnce("music " + name + ": " + Mix_GetError());
        return;
    }
    SetMusicLevel();
    Mix_PlayMusic(state.track.get(), -1);
}

void Sound::StopMusic(double fade) {
    SoundState& state = State();
    if (fade <= 0 || state.musicPaused) return EndMusic();
    state.stopping = true;
    state.musicFade.Start(0, fade);
}

void Sound::PauseAll(double fade) {
    SoundState& state = State();
    for (PlayingEffect& effect : state.playing) effect.paused = true;
    state.musicPaused = !state.music.empty();
    state.pauseFade.Start(0, fade);
    if (fade <= 0) HoldPaused();
}

void Sound::ResumeAll(double fade) {
    SoundState& state = State();
    state.pauseFade.Start(1, fade);
    if (state.device) {
        for (const PlayingEffect& effect : state.playing)
            if (effect.paused) {
                Mix_Volume(effect.channel, MIX_MAX_VOLUME);
                Mix_Resume(effect.channel);
            }
        if (state.musicPaused) Mix_ResumeMusic();
    }
    for (PlayingEffect& effect : state.playing) effect.paused = false;
    state.musicPaused = false;
    SetMusicLevel();
}

bool Sound::IsMusicPaused() {
    return State().musicPaused;
}

bool Sound::IsPlaying(std::string_view name) {
    const SoundState& state = State();
    if (!state.music.empty() && state.music == name) return !state.musicPaused && !state.stopping;
    if (std::ranges::find(state.unpacking, name) != state.unpacking.end()) return state.pauseFade.wanted != 0;
    return std::any_of(state.playing.begin(), state.playing.end(),
                       [&](const PlayingEffect& effect) { return effect.name == name && !effect.paused; });
}

std::string Sound::CurrentMusic() {
    return State().music;
}

void Sound::EnableEffects(bool enabled) {
    SoundState& state = State();
    state.effectsEnabled = enabled;
    if (enabled) return;
    if (state.device) Mix_HaltChannel(-1);
    state.playing.clear();
    state.unpacking.clear();
}

void Sound::EnableMusic(bool enabled) {
    State().musicEnabled = enabled;
    if (!enabled) EndMusic();
}

void Sound::SetBackground(bool background) {
    const SoundState& state = State();
    if (!state.track || state.musicPaused) return;
    background ? Mix_PauseMusic() : Mix_ResumeMusic();
}

void Sound::Update() {
    SoundState& state = State();
    const double now = Time::RealTime();
    const double passed = std::clamp(now - std::exchange(state.lastUpdate, now), 0.0, 1.0);
    for (PlayingEffect& effect : state.playing)
        if (!effect.paused) effect.left -= passed;
    std::erase_if(state.playing, [](const PlayingEffect& effect) { return effect.left <= 0; });
    StartUnpacked();

    if (state.musicFade.level == state.musicFade.wanted && state.pauseFade.level == state.pauseFade.wanted) return;
    const bool stopped = state.musicFade.Advance(passed) && state.stopping;
    const bool paused = state.pauseFade.Advance(passed) && state.pauseFade.wanted == 0;
    SetMusicLevel();
    if (state.device)
        for (const PlayingEffect& effect : state.playing)
            if (effect.paused) Mix_Volume(effect.channel, int(MIX_MAX_VOLUME * state.pauseFade.level));
    if (stopped) EndMusic();
    if (paused) HoldPaused();
}

}  // namespace engine

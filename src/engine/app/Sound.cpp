#include "engine/app/Sound.h"

#include <cmath>
#include <map>
#include <span>
#include <vector>

#include <SDL_mixer.h>

#include "engine/app/SoundBank.h"
#include "engine/app/SoundRecording.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace engine {

namespace {

constexpr int MixedSounds = 32;
constexpr int DeviceRate = 44100;

struct MusicDeleter {
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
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
    double level = 1;
    bool paused = false;
};

struct SoundState {
    SoundBank bank;
    bool device = false;
    bool effectsEnabled = true, musicEnabled = true;
    std::vector<PlayingEffect> playing;
    std::vector<std::string> waiting;  // until the sounds are unpacked

    std::string music;  // empty: none
    std::filesystem::path musicFile;
    double musicPlace = 0;                     // seconds since its start
    std::map<std::string, double> lastPlaces;  // where each track stopped
    std::unique_ptr<Mix_Music, MusicDeleter> track;
    bool musicPaused = false;
    Fade musicFade;  // to the end of the track
    bool stopping = false;
    std::string next;  // the track that begins then
    double nextFade = 0;

    Fade pauseFade;  // of what is being paused or resumed
    double lastUpdate = 0;

    std::function<void(const std::string&)> listener;
    std::unique_ptr<SoundRecording> recording;
};

SoundState& TheSound() {
    static SoundState state;
    return state;
}

double LevelOf(const PlayingEffect& effect) {
    return effect.level * (effect.paused ? TheSound().pauseFade.level : 1);
}

void SetLevel(const PlayingEffect& effect) {
    if (effect.channel >= 0) Mix_Volume(effect.channel, int(MIX_MAX_VOLUME * LevelOf(effect)));
}

void Start(const std::string& name, const SoundEffect& effect, double level) {
    SoundState& state = TheSound();
    int channel = -1;
    if (state.device) {
        channel = Mix_PlayChannel(-1, effect.Samples.get(), 0);
        if (channel < 0) return;  // so many sounds at once that nobody misses one
        std::erase_if(state.playing, [&](const PlayingEffect& other) { return other.channel == channel; });
    }
    const auto together = 1 + std::ranges::count(state.playing, name, &PlayingEffect::name);
    state.playing.push_back({name, channel, effect.Length, level / std::sqrt(together)});
    SetLevel(state.playing.back());
    if (state.listener) state.listener(name);
}

void StartWaiting() {
    SoundState& state = TheSound();
    if (state.waiting.empty() || !state.bank.IsReady()) return;
    for (const std::string& name : std::exchange(state.waiting, {})) Sound::Play(name);
}

void SetMusicLevel() {
    const SoundState& state = TheSound();
    if (state.device) Mix_VolumeMusic(int(MIX_MAX_VOLUME * state.musicFade.level * state.pauseFade.level));
}

void EndMusic() {
    SoundState& state = TheSound();
    if (!state.music.empty()) state.lastPlaces[state.music] = state.musicPlace;
    if (state.track) Mix_HaltMusic();
    state.track.reset();
    state.music.clear();
    state.next.clear();
    state.musicFile.clear();
    state.stopping = state.musicPaused = false;
}

// The faded-out channels and the track stand still.
void HoldPaused() {
    SoundState& state = TheSound();
    if (!state.device) return;
    for (const PlayingEffect& effect : state.playing)
        if (effect.paused) Mix_Pause(effect.channel);
    if (state.musicPaused) Mix_PauseMusic();
}

// In the place of the track that plays; without a name there is none.
void BeginMusic(const std::string& name, double fade) {
    SoundState& state = TheSound();
    EndMusic();
    if (name.empty()) return;
    const std::filesystem::path file = state.bank.FindFile(name);
    if (file.empty()) Log::Missing("no music " + name);
    state.music = name;
    state.musicFile = file;
    state.musicPlace = state.lastPlaces[name];
    if (state.listener) state.listener(name);
    state.musicFade.level = 0;
    state.musicFade.Start(1, fade);
    if (state.pauseFade.wanted == 0) HoldPaused();  // what was paused before stays so
    state.pauseFade = {};
    if (!state.device || file.empty()) return;
    state.track.reset(Mix_LoadMUS(file.c_str()));
    if (!state.track) {
        Log::ErrorOnce("music " + name + ": " + Mix_GetError());
        return;
    }
    SetMusicLevel();
    const double length = Mix_MusicDuration(state.track.get());
    Mix_FadeInMusicPos(state.track.get(), -1, 0, length > 0 ? std::fmod(state.musicPlace, length) : 0);
}

void RecordPassed(double seconds) {
    SoundState& state = TheSound();
    std::vector<SoundRecording::Part> parts;
    for (const PlayingEffect& playing : state.playing) {
        const SoundEffect* effect = state.bank.Find(playing.name);
        const double level = LevelOf(playing);
        if (effect != nullptr && level > 0) parts.push_back({effect->File, effect->Length - playing.left, level});
    }
    const double level = state.musicFade.level * state.pauseFade.level;
    if (!state.musicFile.empty() && level > 0) parts.push_back({state.musicFile, state.musicPlace, level, true});
    state.recording->Write(seconds, parts);
}

// The mixer calls it for what goes to the device.
void SoftenAll(void*, Uint8* bytes, int size) {
    for (float& sample : std::span(reinterpret_cast<float*>(bytes), size / sizeof(float))) sample = Soften(sample);
}

}  // namespace

void Sound::SetFolder(std::filesystem::path folder) {
    TheSound().waiting.clear();
    TheSound().lastPlaces.clear();
    TheSound().bank.SetFolder(std::move(folder));
}

void Sound::OpenDevice() {
    if (TheSound().device) return;
    Mix_Init(MIX_INIT_OGG);  // before another thread needs it
    if (Mix_OpenAudio(DeviceRate, AUDIO_F32SYS, 2, 1024) != 0) {
        Log::Info(std::string("no sound device: ") + Mix_GetError());
        return;
    }
    Mix_AllocateChannels(MixedSounds);
    Mix_SetPostMix(SoftenAll, nullptr);
    TheSound().bank.Unpack();
    TheSound().device = true;
}

void Sound::CloseDevice() {
    SoundState& state = TheSound();
    if (!state.device) return;
    EndMusic();
    Mix_HaltChannel(-1);
    state.playing.clear();
    state.waiting.clear();
    state.bank.Clear();
    state.device = false;
    Mix_CloseAudio();
}

void Sound::Play(const std::string& name, double level) {
    SoundState& state = TheSound();
    if (!state.effectsEnabled || name.empty()) return;
    if (!state.bank.IsReady()) {
        if (std::ranges::find(state.waiting, name) == state.waiting.end()) state.waiting.push_back(name);
        return;
    }
    const SoundEffect* effect = state.bank.Find(name);
    if (effect == nullptr) return;
    // Two at the same moment would only be louder.
    for (const PlayingEffect& other : state.playing)
        if (other.name == name && other.left == effect->Length && !other.paused) return;
    Start(name, *effect, level);
}

void Sound::PlayMusic(const std::string& name, double fade) {
    constexpr double Farewell = 0.08;  // one that is cut off ticks
    SoundState& state = TheSound();
    if (!state.musicEnabled) return;
    if (state.music.empty() || state.musicPaused || state.musicFade.level == 0) return BeginMusic(name, fade);
    StopMusic(Farewell);
    state.next = name;
    state.nextFade = fade;
}

void Sound::StopMusic(double fade) {
    SoundState& state = TheSound();
    if (fade <= 0 || state.musicPaused) return EndMusic();
    state.stopping = true;
    state.next.clear();
    state.musicFade.Start(0, fade);
}

void Sound::PauseAll(double fade) {
    SoundState& state = TheSound();
    if (!state.next.empty()) BeginMusic(std::exchange(state.next, {}), state.nextFade);
    for (PlayingEffect& effect : state.playing) effect.paused = true;
    state.musicPaused = !state.music.empty();
    state.pauseFade.Start(0, fade);
    if (fade <= 0) HoldPaused();
}

void Sound::ResumeAll(double fade) {
    SoundState& state = TheSound();
    state.pauseFade.Start(1, fade);
    for (PlayingEffect& effect : state.playing) {
        if (!std::exchange(effect.paused, false)) continue;
        SetLevel(effect);
        if (effect.channel >= 0) Mix_Resume(effect.channel);
    }
    if (state.device && state.musicPaused) Mix_ResumeMusic();
    state.musicPaused = false;
    SetMusicLevel();
}

bool Sound::IsMusicPaused() {
    return TheSound().musicPaused;
}

bool Sound::IsPlaying(std::string_view name) {
    const SoundState& state = TheSound();
    if (!state.next.empty() && state.next == name) return true;
    if (!state.music.empty() && state.music == name) return !state.musicPaused && !state.stopping;
    if (std::ranges::find(state.waiting, name) != state.waiting.end()) return true;
    return std::any_of(state.playing.begin(), state.playing.end(),
                       [&](const PlayingEffect& effect) { return effect.name == name && !effect.paused; });
}

std::string Sound::CurrentMusic() {
    return TheSound().music;
}

double Sound::MusicPlace() {
    return TheSound().musicPlace;
}

void Sound::EnableEffects(bool enabled) {
    SoundState& state = TheSound();
    state.effectsEnabled = enabled;
    if (enabled) return;
    if (state.device) Mix_HaltChannel(-1);
    state.playing.clear();
    state.waiting.clear();
}

void Sound::EnableMusic(bool enabled) {
    TheSound().musicEnabled = enabled;
    if (!enabled) EndMusic();
}

void Sound::SetBackground(bool background) {
    const SoundState& state = TheSound();
    if (!state.track || state.musicPaused) return;
    background ? Mix_PauseMusic() : Mix_ResumeMusic();
}

void Sound::SetListener(std::function<void(const std::string&)> listener) {
    TheSound().listener = std::move(listener);
}

void Sound::Record(const std::filesystem::path& file) {
    TheSound().recording.reset();
    if (!file.empty()) TheSound().recording = std::make_unique<SoundRecording>(file);
}

void Sound::Update() {
    SoundState& state = TheSound();
    const double now = Time::RealTime();
    const double passed = std::clamp(now - std::exchange(state.lastUpdate, now), 0.0, 1.0);
    if (state.recording) RecordPassed(passed);
    if (!state.musicPaused || state.pauseFade.level > 0) state.musicPlace += passed;
    for (PlayingEffect& effect : state.playing)
        if (!effect.paused || state.pauseFade.level > 0) effect.left -= passed;
    std::erase_if(state.playing, [](const PlayingEffect& effect) { return effect.left <= 0; });
    StartWaiting();

    if (state.musicFade.level == state.musicFade.wanted && state.pauseFade.level == state.pauseFade.wanted) return;
    const bool stopped = state.musicFade.Advance(passed) && state.stopping;
    const bool paused = state.pauseFade.Advance(passed) && state.pauseFade.wanted == 0;
    SetMusicLevel();
    for (const PlayingEffect& effect : state.playing) SetLevel(effect);
    if (stopped) BeginMusic(std::exchange(state.next, {}), state.nextFade);
    if (paused) HoldPaused();
}

}  // namespace engine

// Sound effects and music by name. Without an audio device everything answers as if it played. A missing sound is
// silent and logged once. Fades are in seconds.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace engine::Sound {

// Plays an effect once, at that part of its own loudness. Asked for several times in a frame, it sounds once, and one
// that begins while others of its name are heard is softer, so that many are hardly louder than one.
void Play(const std::string& name, double level = 1);
// Starts a track, which repeats, as soon as the one before it has faded out. It goes on where it stopped the last time.
void PlayMusic(const std::string& name, double fade = 0);
void StopMusic(double fade = 0);

// Pauses what plays at this moment, effects and music; Resume lets exactly that go on.
void PauseAll(double fade = 0);
void ResumeAll(double fade = 0);
bool IsMusicPaused();
// An effect or the track of that name plays; a paused one does not.
bool IsPlaying(std::string_view name);
std::string CurrentMusic();
// How long the track has played, in seconds; repeats count on.
double MusicPlace();

// Switched off, nothing new starts, and what plays of that kind stops.
void EnableEffects(bool enabled);
void EnableMusic(bool enabled);

// Its tracks begin at their beginning.
void SetFolder(std::filesystem::path folder);

// Without this call, or where it finds no device, sounds only keep their times. Closing is for the program's end.
void OpenDevice();
void CloseDevice();
// While the program is out of sight its music stands still; nothing else changes.
void SetBackground(bool background);
// Moves the fades on; once a frame.
void Update();

// Is told the name of each sound and track that begins.
void SetListener(std::function<void(const std::string& name)> listener);
// Writes what is heard from now on into a WAV file, also without a device. No name ends it.
void Record(const std::filesystem::path& file);

}  // namespace engine::Sound

/*
 * Plays sounds and music as far as the player's switches, UseSFX and UseMusic, allow. PlaySound
 * thins out and varies quick repeats of a sound. Music asked for during a pause waits in s_next,
 * which PlayMusic fills, StopMusic empties and UnPause plays. None of this state has a lock, so
 * the calls belong on one thread.
 */
#include "core/GameAudio.h"

#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "engine/app/Sound.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Time.h"

using engine::Sound::IsMusicPaused;

namespace {

// The track that was asked for while all was paused.
struct {
    std::string name;
    double fadeIn = 0;
} s_next;

struct Begun {
    double time = 0;  // of the last one
    // How many have followed the first without a gap of 0.2 seconds or more.
    int followers = 0;
};

// Where many specials are made in a row, or many items land, only the first sounds like itself. Then notes climb.
std::string SoundOfFollower(const std::string& name, int followers) {
    constexpr std::string_view Climbing[] = {"CreateBombLineX", "CreateRainbow", "GetDiamond"};
    if (followers == 0 || std::ranges::find(Climbing, name) == std::end(Climbing)) return name;
    constexpr int Highest = 10;
    return "Climb" + std::to_string(GameAudio::StepInRow(followers, Highest));
}

}  // namespace

void GameAudio::PlaySound(const std::string& name) {
    constexpr double ShortestInterval = 0.04, Soon = 0.2;
    static engine::OrderedMap<std::string, Begun> begun;
    if (!GlobalVars::UseSFX) return;
    const double now = engine::Time::SinceStart();
    Begun& last = begun[name];
    // A sound that was never played counts as long past, so it begins a new row.
    const double passed = last.time == 0 ? Soon : std::abs(now - last.time);
    // A dropped sound doesn't renew the time. With "GetDiamond" at 1.00, 1.10, 1.12 and 1.25
    // seconds, the first sounds like itself, the second is "Climb1", the third is dropped and the
    // fourth, 0.15 after the second, is "Climb2".
    if (passed < ShortestInterval) return;
    last = {now, passed < Soon ? last.followers + 1 : 0};
    engine::Sound::Play(SoundOfFollower(name, last.followers), SoundLevel);
}

int GameAudio::StepInRow(int place, int highest) {
    constexpr int Round = 3;
    // Past the highest step the last three go round: with 10 as the highest, places 11, 12, 13 and
    // 14 give 8, 9, 10 and 8.
    return place <= highest ? place : highest - Round + 1 + (place - highest - 1) % Round;
}

void GameAudio::PlayMusic(const std::string& name, double fadeIn) {
    if (!GlobalVars::UseMusic || engine::Sound::IsPlaying(name)) return;
    if (IsMusicPaused()) {
        // Only the latest request is kept; a newer one takes its place.
        s_next = {name, fadeIn};
        return;
    }
    s_next = {};
    engine::Sound::PlayMusic(name, fadeIn);
}

void GameAudio::AutoPlayMusic() {
    constexpr double AtOnce = 0.4, Slowly = 2;
    switch (GlobalVars::CurAppFlow()) {
        case TAppFlow::GameMode_Challenge:
            return PlayMusic("ChallengeGame", AtOnce);
        case TAppFlow::ChallengeScreen:
            return PlayMusic("ChallengeUI", Slowly);
        case TAppFlow::GameMode_Normal:
        case TAppFlow::GameMode_Riddle:
            return PlayMusic("GameMusicJelly", AtOnce);
        default:
            return PlayMusic(ScreenFlow::Current().MapMusic(), Slowly);
    }
}

void GameAudio::StopMusic(double fadeOut) {
    if (!GlobalVars::UseMusic) return;
    // Otherwise a track asked for during the pause would still start at UnPause.
    s_next = {};
    engine::Sound::StopMusic(fadeOut);
}

void GameAudio::OpenMusic() {
    if (GlobalVars::UseMusic) return;
    GlobalVars::UseMusic = true;
    engine::Sound::EnableMusic(true);
}

void GameAudio::CloseMusic() {
    if (!GlobalVars::UseMusic) return;
    GlobalVars::UseMusic = false;
    engine::Sound::EnableMusic(false);
}

bool GameAudio::SwitchMusic() {
    if (GlobalVars::UseMusic) {
        CloseMusic();
    } else {
        OpenMusic();
        // Must follow OpenMusic, since PlayMusic does nothing while UseMusic is off.
        AutoPlayMusic();
    }
    return GlobalVars::UseMusic;
}

bool GameAudio::SwitchSounds() {
    GlobalVars::UseSFX = !GlobalVars::UseSFX;
    return GlobalVars::UseSFX;
}

void GameAudio::Pause(double fadeOut) {
    if (GlobalVars::UseMusic && !IsMusicPaused()) engine::Sound::PauseAll(fadeOut);
}

void GameAudio::UnPause(double fade) {
    if (!GlobalVars::UseMusic || !IsMusicPaused()) return;
    // Taken out first, so that the request is played only once.
    const auto next = std::exchange(s_next, {});
    engine::Sound::EnableMusic(true);
    if (!next.name.empty()) engine::Sound::StopMusic();  // the one before isn't heard any more
    engine::Sound::ResumeAll(fade);
    // Stands after ResumeAll, because PlayMusic would put the track back into s_next while the
    // music is paused.
    if (!next.name.empty()) PlayMusic(next.name, next.fadeIn);
}

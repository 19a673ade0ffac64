#include "core/GameAudio.h"

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "engine/app/Sound.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Time.h"

using engine::Sound::IsMusicPaused;

void GameAudio::PlaySound(const std::string& name) {
    constexpr double ShortestInterval = 0.04;
    static engine::OrderedMap<std::string, double> begun;
    if (!GlobalVars::UseSFX) return;
    const double now = engine::Time::SinceStart();
    double& last = begun[name];
    if (last != 0 && std::abs(now - last) < ShortestInterval) return;
    last = now;
    engine::Sound::Play(name);
}

void GameAudio::PlayMusic(const std::string& name) {
    if (!GlobalVars::UseMusic || IsMusicPaused() || engine::Sound::IsPlaying(name)) return;
    engine::Sound::StopMusic();
    engine::Sound::PlayMusic(name);
}

void GameAudio::AutoPlayMusic() {
    switch (GlobalVars::CurAppFlow()) {
        case TAppFlow::GameMode_Challenge:
            return PlayMusic("ChallengeGame");
        case TAppFlow::ChallengeScreen:
            return PlayMusic("ChallengeUI");
        case TAppFlow::GameMode_Normal:
        case TAppFlow::GameMode_Riddle:
            return PlayMusic("GameMusicJelly");
        default:
            return PlayMusic(ScreenFlow::Current().IsComicVisible() ? "StartComic" : "MapMusic");
    }
}

void GameAudio::StopMusic(double fadeOut) {
    if (GlobalVars::UseMusic) engine::Sound::StopMusic(fadeOut);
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
    engine::Sound::EnableMusic(true);
    engine::Sound::ResumeAll(fade);
}

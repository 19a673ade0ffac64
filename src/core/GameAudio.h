// Sounds and music by name, under the player's two switches. Fades are in seconds.
#pragma once

#include <string>

class GameAudio {
public:
    // Plays a sound once, when sounds are on. Many pieces burst at the same moment: one that has just begun isn't
    // played again.
    static void PlaySound(const std::string& name);
    // The part of their own loudness that sounds begin with.
    static inline double SoundLevel = 1;
    // For a row of sounds in which each is a step higher: the step of that one, both from 1. A long row goes round in
    // the highest three.
    static int StepInRow(int place, int highest);
    // Plays a track, when music is on; one that plays already goes on. While all is paused, it waits for the end of
    // that.
    static void PlayMusic(const std::string& name, double fadeIn = 0);
    // Plays the track of the screen that the player is on.
    static void AutoPlayMusic();
    static void StopMusic(double fadeOut);

    // The player's music switch, which is stored.
    static void OpenMusic();
    static void CloseMusic();
    // Each turns the player's switch over and answers whether it is on now. With the music comes the track of the
    // screen.
    static bool SwitchMusic();
    static bool SwitchSounds();

    // Everything that sounds, while music is on.
    static void Pause(double fadeOut);
    static void UnPause(double fade);
};

// How a lost level leaves the screen: the board slides away under a banner, the music pauses for the sound of the loss,
// and the result follows.
#pragma once

struct LostLevel {
    // While it leaves, a second call does nothing.
    static void Leave();

private:
    static inline bool s_isLeaving = false;
};

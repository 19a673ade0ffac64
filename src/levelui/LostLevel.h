// How a lost level leaves the screen: the board slides away under a banner, the music pauses for the sound of the loss,
// and the result follows.
#pragma once

struct LostLevel {
    // While it leaves, a second call does nothing.
    static void Leave();
    // How many have left so far: whoever waits for something in a lost level knows by it whether that is over.
    static int Count() { return s_count; }

private:
    static inline int s_count = 0;
};

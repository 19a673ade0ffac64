// The way from an event to the level that it waits for.
#pragma once

struct NewestStage {
    // The map moves to the newest stage, and the window before its level opens in the place of the present one; without
    // a heart, the one that offers hearts.
    static void Offer();
};

// The time by which the events judge what a player has won. A level counts for the moment in which its last target was
// met: neither its end bonus nor a game that ends in it takes a present away that was won in time.
#pragma once

#include "engine/base/DateTime.h"

struct EventClock {
    // Local.
    static engine::DateTime Now();
    // Until Release the clock stands, also in the next run of the game.
    static void Hold();
    static void Release();
};

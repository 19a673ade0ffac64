// What the end of a level changes in the player's record, in order. Each kind of level has its own part in it: see
// LevelKind::BookWin and BookLoss.
#pragma once

#include "play/LevelResult.h"

struct LevelBooking {
    // Books the level that was chosen last. Once a level, before any window tells of it, so that a game that ends
    // meanwhile keeps what was won.
    static void Book(const LevelResult& result);
};

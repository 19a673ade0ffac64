// How many hearts and likes players may still give each other today. The counts begin anew with each day of the
// player's own calendar, also where the game stays open over midnight.
#pragma once

#include <string>

struct DailyGifts {
    // Before anything that they limit, and after a log-in.
    static void Refresh();
    // Whether that player can be liked: there are likes left, and he hasn't had one today.
    static bool CanLike(const std::string& userId);
};

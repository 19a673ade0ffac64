// How many hearts and likes players may still give each other today. The counts begin anew with each day, also where
// the game stays open over midnight.
#pragma once

#include <string>

struct DailyGifts {
    static constexpr int MostHearts = 5, MostGifts = 10;  // from friends, and for them

    // Before anything that they limit, and after a log-in.
    static void Refresh();
    // Whether that player can be liked: there are likes left, and he hasn't had one today.
    static bool CanLike(const std::string& userId);

    // Hearts that have come, and that were sent.
    static int Hearts();
    static int Gifts();
    static void CountHeart();
    static void CountGift();

    // The player's record has the hearts' counts, too: so his other devices know them. Of one day, the larger holds.
    static void MergeWithCloud();
};

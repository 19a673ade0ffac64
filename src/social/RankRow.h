// What the rows of all rankings of the challenge show of a player: his place, with a crown for the best three, his
// name, points and head. A tap on the row shows more of him. Rows are bright and dark by turns, and the own one is
// green.
#pragma once

#include <string>

#include "engine/scene/Object.h"

struct RankRow {
    int Rank = 0;
    std::string UserId = "", Name = "", Head = "";
    int Points = 0;
    bool IsOwn = false;
    size_t Index = 0;  // of the row in its list

    void Show(engine::Object row) const;
};

// The board that plays a level. The level asks it what changes in play, and the level's special blocks act on it.
#pragma once

class LevelBoard {
public:
    virtual ~LevelBoard() = default;
    // Whether the round door of a cell is open now.
    virtual bool IsDoorOpen(int x, int y) const = 0;
};

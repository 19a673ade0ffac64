// The hidden blocks of a level: pictures of one or more cells under the jelly, each placed by chance inside its range
// when the level starts and collected when the jelly over it is gone.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "leveldata/Position.h"

class StageData;

struct HiddenBlock {
    static constexpr int MaxCovers = 32;

    Position point;       // the top left cell of its range
    Position range;       // the range's width and height
    Position size{1, 1};  // the block's width and height

    // Set when the block is placed; a copy starts without them.
    Position blockPosition = Position::UnAvailablePos;
    int coverCount = 0;                          // covers that still hold jelly
    std::array<Position, MaxCovers> coverPos{};  // the covers found, in the first entries

    HiddenBlock() = default;
    HiddenBlock(const HiddenBlock& other) : point(other.point), range(other.range), size(other.size) {}
    HiddenBlock(HiddenBlock&&) = default;
    HiddenBlock& operator=(HiddenBlock&&) = default;

    bool InRange(int x, int y) const {
        return x >= point.x && x < point.x + range.x && y >= point.y && y < point.y + range.y;
    }
    // For the level editor: sets the range from two opposite corners. False, and nothing changes, where it would hold a
    // hole of the board or lie over the range of one of the level's blocks. The block fits into it from then on.
    bool SetRange(int x1, int y1, int x2, int y2, const StageData& level);
    // False, and nothing changes, where the block would have more cells than it can keep covers.
    bool SetSize(int x, int y) {
        if (x * y > MaxCovers) return false;
        size = {x, y};
        blockPosition = point;
        return true;
    }
    // Whether the placed block covers the cell.
    bool InSize(int x, int y) const {
        return x >= blockPosition.x && x < blockPosition.x + size.x && y >= blockPosition.y &&
               y < blockPosition.y + size.y;
    }
};

struct HiddenBlockData {
    std::vector<HiddenBlock> hiddenBlocks;

    // Whether the range of some block contains the cell.
    bool InRange(int x, int y) const {
        for (const HiddenBlock& block : hiddenBlocks)
            if (block.InRange(x, y)) return true;
        return false;
    }
    void AddBlock(const HiddenBlock& block) { hiddenBlocks.push_back(block); }
    // Takes out the first block whose range contains the cell.
    std::optional<HiddenBlock> DestroyBlock(int x, int y);
};

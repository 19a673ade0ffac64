// The hidden blocks of a level: pictures of one or more cells under the jelly, each placed by chance inside its range
// when the level starts and collected when the jelly over it is gone.
#pragma once

#include <array>
#include <vector>

#include "leveldata/Position.h"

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
};

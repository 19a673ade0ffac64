// The hidden block that is being drawn in the level editor: first its range, then its size; at last it joins the level.
#pragma once

#include <optional>

#include "leveldata/StageData.h"

class HiddenBlockDrawing {
public:
    // None before the first tap.
    std::optional<HiddenBlock> edithiddenBlock;

    // Whether a range may lie over the cell.
    static bool CanCreateHiddenBlock(const StageData& level, int x, int y);
    // The first tap is one corner of the range; each further one moves the other, where the range finds a place.
    void EditHiddenBlockRange(const StageData& level, int x, int y);
    // From the range's top left cell to this one. False where the block would be too large.
    bool EditHiddenBlockSize(int x, int y);
    // Adds the block to the level; false where none is being drawn.
    bool CreateEditHiddenBlock(StageData& level);
    void CancelEditHiddenBlock() { edithiddenBlock.reset(); }

private:
    Position hiddenBlockStartPos;
};

/*
 * Grows a draft block between two corner taps, resizes it from its top left cell, and at last adds
 * it to the level and drops the draft.
 */
#include "editor/HiddenBlockDrawing.h"

bool HiddenBlockDrawing::CanCreateHiddenBlock(const StageData& level, int x, int y) {
    return level.GridData[x][y] != 0 && (!level.HiddenBlocks || !level.HiddenBlocks->InRange(x, y));
}

void HiddenBlockDrawing::EditHiddenBlockRange(const StageData& level, int x, int y) {
    if (!CanCreateHiddenBlock(level, x, y)) return;
    if (!edithiddenBlock) {
        edithiddenBlock.emplace();
        hiddenBlockStartPos = {x, y};
    }
    edithiddenBlock->SetRange(hiddenBlockStartPos.x, hiddenBlockStartPos.y, x, y, level);
}

bool HiddenBlockDrawing::EditHiddenBlockSize(int x, int y) {
    if (!edithiddenBlock || !edithiddenBlock->InRange(x, y)) return true;
    // Both ends count: a tap on the block's first cell gives 1 by 1, one two columns further right
    // a width of 3.
    return edithiddenBlock->SetSize(x - edithiddenBlock->point.x + 1, y - edithiddenBlock->point.y + 1);
}

bool HiddenBlockDrawing::CreateEditHiddenBlock(StageData& level) {
    if (!edithiddenBlock) return false;
    if (!level.HiddenBlocks) level.HiddenBlocks = std::make_unique<HiddenBlockData>();
    level.HiddenBlocks->AddBlock(*edithiddenBlock);
    CancelEditHiddenBlock();
    return true;
}

#include "leveldata/HiddenBlockData.h"

#include <algorithm>

#include "leveldata/StageData.h"

bool HiddenBlock::SetRange(int x1, int y1, int x2, int y2, const StageData& level) {
    const Position first(std::min(x1, x2), std::min(y1, y2));
    const Position last(std::max(x1, x2), std::max(y1, y2));
    if (!first.IsOnBoard() || !last.IsOnBoard()) return false;
    for (int x = first.x; x <= last.x; ++x)
        for (int y = first.y; y <= last.y; ++y)
            if (level.GridData[x][y] == 0 || (level.HiddenBlocks && level.HiddenBlocks->InRange(x, y))) return false;
    point = blockPosition = first;
    range = {last.x - first.x + 1, last.y - first.y + 1};
    size = {std::min(size.x, range.x), std::min(size.y, range.y)};
    return true;
}

std::optional<HiddenBlock> HiddenBlockData::DestroyBlock(int x, int y) {
    const auto found = std::find_if(hiddenBlocks.begin(), hiddenBlocks.end(),
                                    [=](const HiddenBlock& block) { return block.InRange(x, y); });
    if (found == hiddenBlocks.end()) return std::nullopt;
    std::optional<HiddenBlock> taken(std::move(*found));
    hiddenBlocks.erase(found);
    return taken;
}

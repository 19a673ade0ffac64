// Hidden blocks: pictures under the jelly, placed by chance at the level's start and collected when all the jelly over
// them is gone.
#include "engine/base/Log.h"
#include "play/GameLogic.h"

void GameLogic::InitHiddenBlocks() {
    if (PlayingStageData.HiddenBlocks == nullptr) return;
    std::vector<HiddenBlock>& blocks = PlayingStageData.HiddenBlocks->hiddenBlocks;
    for (HiddenBlock& block : blocks) {
        PlaceHiddenBlock(block);
        if (block.coverCount > 0) {
            m_view.DrawHiddenBlock(block);
            continue;
        }
        engine::Log::Error("隐藏块上没有配置冰块！");
        CollectHiddenBlock(block);
    }
    std::erase_if(blocks, [](const HiddenBlock& block) { return block.coverCount <= 0; });
}

void GameLogic::PlaceHiddenBlock(HiddenBlock& block) {
    // A direction without a choice draws nothing.
    const auto place = [this](int first, int range, int size) {
        return range == size ? first : first + m_blockArea.m_gameSeed.Next() % (range - size + 1);
    };
    const int x = place(block.point.x, block.range.x, block.size.x);
    const int y = place(block.point.y, block.range.y, block.size.y);
    block.blockPosition = {x, y};
    block.coverCount = 0;
    for (const Position cell : CellRange({x, y}, {x + block.size.x - 1, y + block.size.y - 1}))
        if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Jelly | GridFlag::JellyDouble))
            block.coverPos[static_cast<size_t>(block.coverCount++)] = cell;
}

void GameLogic::HitHiddenBlock(Position pos) {
    if (PlayingStageData.HiddenBlocks == nullptr) return;
    std::vector<HiddenBlock>& blocks = PlayingStageData.HiddenBlocks->hiddenBlocks;
    const auto block =
        std::find_if(blocks.begin(), blocks.end(), [pos](const HiddenBlock& b) { return b.InSize(pos.x, pos.y); });
    if (block == blocks.end() || --block->coverCount > 0) return;
    CollectHiddenBlock(*block);
    blocks.erase(block);
}

void GameLogic::CollectHiddenBlock(const HiddenBlock& block) {
    const int slot = FindColorCollectIndex(TBlockColor::HiddenBlock);
    if (slot >= 0) TriggerCollect(TBlockColor::HiddenBlock, "HiddenBlockCollect", block.blockPosition);
    m_view.TakeHiddenBlock(block, slot);
}

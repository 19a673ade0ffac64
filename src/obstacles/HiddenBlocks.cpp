// Hidden blocks: pictures under the jelly, collected when all the jelly over them is gone.
#include "play/GameLogic.h"

void GameLogic::HitHiddenBlock(Position pos) {
    if (PlayingStageData.HiddenBlocks == nullptr) return;
    std::vector<HiddenBlock>& blocks = PlayingStageData.HiddenBlocks->hiddenBlocks;
    const auto block =
        std::find_if(blocks.begin(), blocks.end(), [pos](const HiddenBlock& b) { return b.InSize(pos.x, pos.y); });
    if (block == blocks.end() || --block->coverCount > 0) return;
    TriggerCollect(TBlockColor::HiddenBlock, "HiddenBlockCollect", block->blockPosition);
    m_view.TakeHiddenBlock(*block, FindColorCollectIndex(TBlockColor::HiddenBlock));
    blocks.erase(block);
}

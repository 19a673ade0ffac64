// Scroll paper: a strip over a column of cells. Each hit unrolls its lowest cell and frees the piece there.
#include "obstacles/BoardSpecialBlock.h"

namespace {

class ScrollPaper : public BoardSpecialBlock {
public:
    ScrollPaper() : BoardSpecialBlock(SpecialType::ScrollPaper) {}

    void CreateBlock() override {
        for (const Position cell : points)
            if (LogicBlock* block = Board().GetBlock(cell); block != nullptr && !block->IsEating())
                block->SetCurState(BlockState::Locked);
        Show();
    }

    bool HitBlock(Position, TBlockColor) override {
        if (m_hitTimes >= MaxHitTime || points.empty()) return true;
        ++m_hitTimes;
        Free(points.back());
        points.pop_back();
        --hp;
        RefreshView();
        if (hp < 1) Leave();
        return true;
    }

    void ResetHitFlag() override { m_hitTimes = 0; }

private:
    static constexpr int MaxHitTime = 2;

    void Free(Position cell) const {
        LogicBlock* block = Board().GetBlock(cell);
        if (block == nullptr || block->IsEating() || Board().PlayingStageData->CheckFlag(cell.x, cell.y, KeepsPiece))
            return;
        block->SetCurState(BlockState::Normal);
        Board().SetIdleStateEatPos(cell);
    }

    int m_hitTimes = 0;  // since the board last settled
};

}  // namespace

std::unique_ptr<SpecialBlock> MakeScrollPaper() {
    return std::make_unique<ScrollPaper>();
}

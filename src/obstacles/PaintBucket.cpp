// Paint bucket: the first hit gives it a colour; the next one of that colour, or without colour, collects it.
#include "obstacles/BoardSpecialBlock.h"

namespace {

class PaintBucket : public BoardSpecialBlock {
public:
    PaintBucket() : BoardSpecialBlock(SpecialType::PaintBucket) {}

    void CreateBlock() override {
        color = TBlockColor::None;
        Show();
        EmptyCell();
    }

    bool HitBlock(Position hitPosition, TBlockColor fromColor) override {
        if (color == TBlockColor::None) {
            color = fromColor != TBlockColor::None ? fromColor : RandomColor();
            Board().View().PlaySpecialBlockHit(*this);
            RefreshView();
            return true;
        }
        if (fromColor != TBlockColor::None && fromColor != color) return false;
        Leave();
        PieceName picture("PaintBucket_0");
        Board().Host().TriggerCollect(TBlockColor::PaintBucket, picture += ToNumber(color), hitPosition);
        return true;
    }

private:
    // Follows from where the board's own draws stand, without being one of them.
    TBlockColor RandomColor() const {
        MyRandom random = Board().m_gameSeed;
        return static_cast<TBlockColor>(random.Next(1, Board().PlayingStageData->ColorCount + 1));
    }
};

}  // namespace

std::unique_ptr<SpecialBlock> MakePaintBucket() {
    return std::make_unique<PaintBucket>();
}

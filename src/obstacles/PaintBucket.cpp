// Paint bucket: the first hit gives it a colour; the next one of that colour, or without colour, collects it.
#include "engine/base/Random.h"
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
    // Not one of the board's own draws: a simulation must not move them on.
    static TBlockColor RandomColor() {
        return static_cast<TBlockColor>(engine::Random::Range(1, Board().PlayingStageData->ColorCount + 1));
    }
};

}  // namespace

std::unique_ptr<SpecialBlock> MakePaintBucket() {
    return std::make_unique<PaintBucket>();
}

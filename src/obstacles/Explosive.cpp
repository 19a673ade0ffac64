// Explosive: every eaten piece of its colour counts it down; then it blasts the cells around it.
#include "leveldata/CapsConfig.h"
#include "obstacles/BoardSpecialBlock.h"

namespace {

class Explosive : public BoardSpecialBlock {
public:
    Explosive() : BoardSpecialBlock(SpecialType::Explosive) {}

    void CreateBlock() override {
        Show();
        EmptyCell();
    }

    bool HitBlock(Position hitPosition, TBlockColor) override {
        const LogicBlock* eaten = Board().GetBlock(hitPosition);
        if (hp < 1 || eaten == nullptr || eaten->m_color != color) return false;
        --hp;
        RefreshView();
        if (hp < 1) {
            Leave();
            Explode();
        }
        return true;
    }

private:
    void Explode() const {
        GameArea& board = Board();
        for (const Position cell : CellRange({position.x - 1, position.y - 1}, {position.x + 1, position.y + 1}))
            if (cell.IsOnBoard())
                board.ProcessExplosive(cell, CapsConfig::EatBombEffectStartDelay +
                                                 CapsConfig::BombEffectInterval *
                                                     static_cast<float>(BoardGeometry::Distance(cell, position)));
        board.View().AddGridParticleEffect(CapsConfig::BombEffect, "BlockBomb", position, 0, color);
    }
};

}  // namespace

std::unique_ptr<SpecialBlock> MakeExplosive() {
    return std::make_unique<Explosive>();
}

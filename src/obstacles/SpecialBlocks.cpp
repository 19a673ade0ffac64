#include "obstacles/SpecialBlocks.h"

#include "board/GameArea.h"
#include "engine/base/Random.h"
#include "leveldata/CapsConfig.h"

namespace {

// What they share: the board they stand on, and their picture on the live one.
class BoardSpecialBlock : public SpecialBlock {
public:
    using SpecialBlock::SpecialBlock;

    void DestroyBlock() override {
        if (m_shown) Board().View().RemoveSpecialBlock(*this);
        m_shown = false;
    }
    void RefreshView() override {
        if (m_shown) Board().View().RefreshSpecialBlock(*this);
    }

protected:
    static GameArea& Board() {
        if (GameArea::Acting() == nullptr) throw engine::Error("a special block without a board");
        return *GameArea::Acting();
    }
    void Show() {
        m_shown = Board().IsGameType();
        if (m_shown) Board().View().ShowSpecialBlock(*this);
    }
    void Leave() { Board().PlayingStageData->specialBlockData->RemoveBlock(this); }
    void EmptyCell() {
        if (Board().GetBlock(position) != nullptr) Board().MakeBlockFree(position);
    }

private:
    bool m_shown = false;
};

// A strip over a column of cells. Each hit unrolls its lowest cell and frees the piece there.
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

    static void Free(Position cell) {
        constexpr GridFlag Held = GridFlag::Cage | GridFlag::TreasureBox | GridFlag::CollectBox;
        LogicBlock* block = Board().GetBlock(cell);
        if (block == nullptr || Board().PlayingStageData->CheckFlag(cell.x, cell.y, Held)) return;
        block->SetCurState(BlockState::Normal);
        Board().SetIdleStateEatPos(cell);
    }

    int m_hitTimes = 0;  // since the board last settled
};

// It lies under the play and spreads over everything that is eaten together with it.
class Grassland : public BoardSpecialBlock {
public:
    Grassland() : BoardSpecialBlock(SpecialType::Grassland) {}

    void CreateBlock() override { Show(); }
    void OnAdded() override { Board().Host().TriggerCollect(TBlockColor::Grass, "", position); }
};

// Every eaten piece of its colour counts it down; then it blasts the cells around it.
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
        board.View().AddGridParticleEffect(CapsConfig::BombEffect, "BlockBomb", position);
    }
};

// The first hit gives it a colour; the next one of that colour, or without colour, collects it.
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
            // Not one of the board's own draws: a simulation must not move them on.
            const int colors = Board().PlayingStageData->ColorCount;
            color = fromColor != TBlockColor::None ? fromColor
                                                   : static_cast<TBlockColor>(engine::Random::Range(1, colors + 1));
            Board().View().PlaySpecialBlockHit(*this);
            RefreshView();
            return true;
        }
        if (fromColor != TBlockColor::None && fromColor != color) return false;
        Leave();
        Board().Host().TriggerCollect(TBlockColor::PaintBucket, "PaintBucket", hitPosition);
        return true;
    }
};

template <typename Block>
void RegisterKind(SpecialType type) {
    SpecialBlockFactory::Register(type, [] { return std::make_unique<Block>(); });
}

}  // namespace

void SpecialBlocks::Register() {
    RegisterKind<ScrollPaper>(SpecialType::ScrollPaper);
    RegisterKind<Grassland>(SpecialType::Grassland);
    RegisterKind<Explosive>(SpecialType::Explosive);
    RegisterKind<PaintBucket>(SpecialType::PaintBucket);
}

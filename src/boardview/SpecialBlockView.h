// The pictures of a level's special blocks: scroll papers, grass, explosives and paint buckets.
#pragma once

#include <vector>

#include "boardview/BoardStage.h"

class SpecialBlock;

class SpecialBlockView {
public:
    explicit SpecialBlockView(BoardStage& stage) : m_stage(stage) {}

    void Show(const SpecialBlock& block);
    void Refresh(const SpecialBlock& block);
    // Ends the movements with which they come.
    void ShowWhole() const;
    void PlayHit(const SpecialBlock& block) const;
    void Remove(const SpecialBlock& block);
    void Clear();
    // The explosive or the bucket that stands on the cell in a piece's place, if any.
    engine::Object StandingOn(Position cell) const;
    // Those that have their origin on the cell.
    void AddPartsOf(Position cell, std::vector<engine::Object>& parts) const;

private:
    struct Shown {
        const SpecialBlock* block;
        engine::Object object;
    };
    engine::Object ObjectOf(const SpecialBlock& block) const;

    BoardStage& m_stage;
    std::vector<Shown> m_shown;
};

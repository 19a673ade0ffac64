// What the four special blocks share: the board they stand on, be it the live or a simulated one, and their picture on
// the live one.
#pragma once

#include "board/GameArea.h"
#include "leveldata/SpecialBlockData.h"

class BoardSpecialBlock : public SpecialBlock {
public:
    using SpecialBlock::SpecialBlock;

    void DestroyBlock() override;
    void RefreshView() override;

protected:
    GameArea& Board() const;
    void Show();
    // The obstacle is used up and leaves the level.
    void Leave();
    // Takes the piece away that stands on its cell.
    void EmptyCell();

private:
    bool m_shown = false;
};

// The rules of each kind stand in a file of their own.
std::unique_ptr<SpecialBlock> MakeScrollPaper();
std::unique_ptr<SpecialBlock> MakeGrassland();
std::unique_ptr<SpecialBlock> MakeExplosive();
std::unique_ptr<SpecialBlock> MakePaintBucket();

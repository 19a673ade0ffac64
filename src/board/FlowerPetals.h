// Flowers are obstacles with petals of several colours. A hit clears one petal; the last one takes the flower along.
// CellObstacles hands their hits on.
#pragma once

#include "board/BoardWorker.h"
#include "board/GridData.h"

class FlowerPetals : private BoardWorker {
public:
    explicit FlowerPetals(GameArea& board) : BoardWorker(board) {}

    // Gives the flowers of a new level their petals.
    void InitFlowers();
    // Answers whether a petal went. A match clears only its own colour, a blast has none.
    bool HitFlower(Position pos, TBlockColor hitColor);

private:
    void DrawPetals(const FlowerColors& wanted, FlowerColors& petals);
    bool CanDrawOtherThan(const FlowerColors& petals) const;
    int PetalToClear(const FlowerColors& petals, TBlockColor hitColor) const;
    bool IsPetalWanted(TBlockColor petal) const;
    bool IsAnyPetalWanted() const;
};

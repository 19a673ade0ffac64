// What the level counts, scores and shows when a piece or a layer is eaten, and when a special piece is made.
#pragma once

#include "play/LevelPart.h"

class EatEffects : private LevelPart {
public:
    explicit EatEffects(GameLogic& logic) : LevelPart(logic) {}

    // The eat of a piece begins.
    void PlayEatEffect(GameBlock& block, Position cell);
    // A layer of jelly went. In levels with bees or syrup the jelly is honey or syrup.
    void HitJelly(Position pos);
    // The last jelly of a cell went. What is hidden under it is collected with its last one.
    void HitHiddenBlock(Position pos);
    void PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color);

private:
    void CollectEaten(GameBlock& block, Position cell);
    void ShowEat(GameBlock& block, Position cell);
};

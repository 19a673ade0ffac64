// How a board at rest compares and how good it is, for the searches that try moves and seeds.
#pragma once

#include "board/BoardWorker.h"

class BoardRating : private BoardWorker {
public:
    explicit BoardRating(GameArea& board) : BoardWorker(board) {}

    // Adds up the pieces and where they stand: boards that differ seldom have the same code.
    int CalcAICode() const;
    // 999 when one move completes the first target not met, 200 when two specials can be swapped, 100 when a colour
    // bomb can, else 0.
    int EstimateAIScore() const;

private:
    int CountTowardTarget(Position searched) const;
    int FirstUnfinishedSlot() const;
    TBlockColor GetUnFinishedCollectColor() const;
    int GetUnFinishedCountToCollect() const;
};

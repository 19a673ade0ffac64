// Where a flying bomb lands: it rates each cell by what a hit there would bring the player. FlyingBombs calls it when
// one sets out.
#pragma once

#include "board/BoardWorker.h"

enum class SpecialType : int;

class FlyBombAim : private BoardWorker {
public:
    explicit FlyBombAim(GameArea& board) : BoardWorker(board) {}

    // The choice among equal cells draws from the board's stream. Answers the start itself where nothing can be hit.
    Position GetFlyBombTarget(Position startPos) const;

private:
    // What the piece on a cell and the cell itself are worth: the better of both targets counts, all else adds up.
    struct PieceScore {
        int bonus = 0;
        int value = 0;
    };
    struct CellScore {
        int value = 0;
        int target = 0;
    };

    // The excepted cells have nuts that no bomb can bring down.
    Position ChooseTarget(Position startPos, PositionList& excepted) const;
    Position AimBelowNut(Position startPos, Position target, PositionList& excepted) const;
    bool CanLandOn(Position cell, Position startPos) const;
    Position PickOne(const PositionList& cells) const;

    int GetFlyBomScore(int x, int y) const;
    PieceScore ScorePiece(Position p) const;
    CellScore ScoreCell(Position p) const;
    bool HasSpecialBlock(SpecialType type, Position p) const;
};

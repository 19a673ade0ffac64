// Eats the matches that MatchSearch finds, and puts the special that a match makes in the place of a piece. The board
// calls it where pieces land, were swapped, or have changed without a fall.
#pragma once

#include "board/BoardWorker.h"
#include "board/MatchResult.h"

class LineEater : private BoardWorker {
public:
    explicit LineEater(GameArea& board) : BoardWorker(board) {}

    // Finds the match through the cell and eats it.
    bool EatLine(Position position);
    // For a search through many cells, in which each match counts once: pieces that are being eaten, and specials that
    // it has `made`, don't start another.
    bool EatLineOnce(Position position, PositionList& made);
    // Looks at every piece on the board.
    bool Match3GameZone();
    // Looks at the cells that have changed without a fall.
    bool IdleStateCheckEat();

private:
    bool EatLine(Position position, MatchResult& match);
    void MakeMatchSpecial(Position position, const MatchCells& cells, const MatchResult& match);
};

// Finds matches, and the swaps that make one. It leaves the board as it was, so whoever looks at a board that stands
// still may call it: the rules, hints, bots and tests. LineEater eats what it finds.
#pragma once

#include <span>

#include "board/BoardWorker.h"
#include "board/MatchResult.h"

class MatchSearch : private BoardWorker {
public:
    explicit MatchSearch(GameArea& board) : BoardWorker(board) {}

    // Looks for a match through the cell, and tells of it in `cells`, of which `sameColorCount` are valid, and
    // `result`.
    bool CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const;
    // The same for a piece that has changed places with its neighbour.
    bool CheckSwappedLine(Position piece, Position neighbour, MatchCells& cells, MatchResult& result) const;
    // Whether the piece is part of a run of three or more.
    bool IsHaveLine(Position p) const;

    // Lists the swaps that the player could make; answers how many there are, which may be more than fit.
    int FindMoves(std::span<BoardMove> moves) const;
    // Whether the swap of two neighbours would stand: two specials that combine, or a line at either cell.
    bool IsMove(Position cell, Position neighbour) const;
    // Whether these two do something together when they are swapped.
    static bool IsSpecialPair(TSpecialBlock s0, TSpecialBlock s1);

private:
    // The runs of one colour through a cell.
    struct Runs {
        bool passThrough = false;  // one goes on to both sides of the cell
        bool longestIsVertical = true;
    };

    bool IsMatchCell(Position p, TBlockColor color) const;
    int CountRun(Position position, TDirection dir, TBlockColor color) const;
    Runs FindRuns(Position position, TBlockColor color, MatchCells& cells, MatchResult& result) const;
    bool FindSquare(Position position, TBlockColor color, bool runIsVertical, MatchCells& cells,
                    MatchResult& result) const;
    void PlaceSpecial(const MatchCells& cells, MatchResult& result) const;
    // The player can take hold of what stands there, and move it.
    bool IsOpen(Position p) const;
    bool MakesLine(Position cell, Position neighbour) const;
};

// How new pieces come onto the board: which kind and colour is born in a cell. Gravity calls it for refills, the set-up
// of a level for its opening board.
#pragma once

#include "board/BoardWorker.h"

class LogicBlock;

class PieceBirths : private BoardWorker {
public:
    explicit PieceBirths(GameArea& board) : BoardWorker(board) {}

    // Fills the cell with a new piece. `birthY` is the row of the birth cell. With `avoidLine`, for the opening board,
    // it makes no special and answers false when every colour forms a line.
    bool CreateBlock(int x, int y, int birthY, bool avoidLine);
    // Puts a plain piece of that colour onto an empty cell.
    void PlaceBlock(Position cell, TBlockColor color);

private:
    TSpecialBlock ChooseSpecial(int x, int birthY);
    LogicBlock& TakeBlock(Position cell, TBlockColor color);
    void ShowNew(LogicBlock& block);
    void GiveKind(LogicBlock& block);
    bool AvoidLine(LogicBlock& block);
    TBlockColor GetNextColor(TBlockColor color) const;
};

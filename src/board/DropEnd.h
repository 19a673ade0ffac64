// The end of a drop: which obstacle takes its turn next, and what closes a move. The board calls it whenever it has
// come to rest.
#pragma once

#include "board/BoardWorker.h"

enum class TSpecialEffect : int;

class DropEnd : private BoardWorker {
public:
    explicit DropEnd(GameArea& board) : BoardWorker(board) {}

    // Each turn is a board effect; when it is over the board drops and settles again, and the next turn follows.
    void OnDropEnd();

private:
    void StartTurn(TSpecialEffect effect);
    bool IsSpreadingDue();
    void CountMove();
    bool OnDropEndValidateTimeBombIsBombed(int x, int y) const;
    void CloseMove();
};

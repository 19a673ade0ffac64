// What viruses and chocolate may take in one turn. Viruses go first.
#pragma once

#include "board/GameArea.h"

class Spreading {
public:
    explicit Spreading(const GameArea& board) : m_board(board) {}

    // Whether an obstacle may spread into the cell.
    static bool CanSpreadTo(const GameArea& board, Position cell);
    // Finds the pieces that can be taken now.
    void FindNormalCanUsePosAndBombCanUsePosThenToList();

    PositionList m_normalCanUsePosList, m_bombCanUsePosList;
    PositionList m_virusInfects;  // where viruses have come in this turn

private:
    const GameArea& m_board;
};

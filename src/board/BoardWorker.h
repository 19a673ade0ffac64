// What each worker of the board has at hand. The board keeps what goes on in a level; its workers do what happens
// there, each one thing, and reach one another through the board. Nothing of a move stays with them, so a board that
// takes over another's state goes on from the same point.
#pragma once

#include "board/BoardGeometry.h"

class BoardHost;
class BoardView;
class GameArea;

class BoardWorker : protected BoardGeometry {
public:
    BoardWorker(const BoardWorker&) = delete;
    BoardWorker& operator=(const BoardWorker&) = delete;

protected:
    explicit BoardWorker(GameArea& board);

    GameArea& m_board;
    BoardHost& m_host;
    BoardView& m_view;
    StageData& m_level;  // as it stands now
};

#include "board/BoardWorker.h"

#include "board/GameArea.h"

BoardWorker::BoardWorker(GameArea& board)
    : m_board(board), m_host(board.Host()), m_view(board.View()), m_level(*board.PlayingStageData) {}

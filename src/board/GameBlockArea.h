// The live board. The level controller owns it and draws it through its view.
#pragma once

#include "board/GameArea.h"

class GameBlockArea : public GameArea, public EditedBoard {
public:
    GameBlockArea(BoardHost& host, BoardView& view);
    ~GameBlockArea() override;

    using GameArea::CreateBlock;
    LogicBlock* CreateBlock() override;
    LogicBlock* GetFreeCapBlock() override;

    // For the writer of level files.
    std::optional<Piece> PieceAt(int x, int y) const override;
    Cell CellAt(int x, int y) const override;

private:
    std::deque<GameBlock> m_pieces;
};

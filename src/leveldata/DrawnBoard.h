// A level as it is drawn, for the writer of its file: nobody has played on it.
#pragma once

#include "leveldata/StageData.h"

class DrawnBoard : public EditedBoard {
public:
    explicit DrawnBoard(const StageData& level) : m_level(level) {}

    std::optional<Piece> PieceAt(int x, int y) const override;
    Cell CellAt(int x, int y) const override;

protected:
    const StageData& m_level;
};

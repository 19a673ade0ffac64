// What a brush works on: one cell of a level that is being drawn. Its pieces stand in the level's own tables, so a
// changed level only has to be set up again to be seen, and is saved as it is seen.
#pragma once

#include "leveldata/StageData.h"

class DrawnCell {
public:
    DrawnCell(StageData& level, Position cell) : m_level(level), m_cell(cell), m_key(cell.ToInt()) {}

    bool Has(GridFlag flags) const { return m_level.CheckFlag(m_cell.x, m_cell.y, flags); }
    bool HasPiece() const { return m_level.ColorArray.Contains(m_key); }
    TSpecialBlock Kind() const { return m_level.SpecialBlock.GetOr(m_key); }
    // That by which it matches; None where it has none.
    TBlockColor MatchColor() const;

    // The colour as a target of the level.
    TBlockColor TargetColor() const;

    // A plain piece of that colour, in place of what is there.
    void PutPiece(TBlockColor color);
    // The same, in a colour that makes no line of three, where one of the level's colours doesn't.
    void PutCalmPiece();
    // What the piece is besides its colour.
    void SetKind(TSpecialBlock kind);
    void RemovePiece();
    // At the neighbours, too.
    void RemoveRopes();
    // Removes what the cell's flags have no more use for.
    void Tidy();

private:
    bool IsInLine(TBlockColor color) const;

    StageData& m_level;
    Position m_cell;
    int m_key;
};

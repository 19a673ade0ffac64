/*
 * Reads and changes one cell through the level's tables, all under the same key. An entry in
 * ColorArray means that there is a piece; SpecialBlock and SpecialBlockNum add its kind and
 * number, and Normal is the lack of a kind. Changes of kind go through SetKind, which keeps these
 * in step, while Tidy goes by flags that must be set before.
 */
#include "editor/DrawnLevel.h"

#include "board/BoardGeometry.h"
#include "board/GameUitil.h"
#include "board/SpecialCounter.h"
#include "engine/base/Random.h"

// A kind without a colour of its own matches nothing, even though ColorArray still has one for the
// cell.
TBlockColor DrawnCell::MatchColor() const {
    const TSpecialBlock kind = Kind();
    if (kind != TSpecialBlock::Normal && !SepcialDropConfig::Of(kind).hasColor) return TBlockColor::None;
    return m_level.ColorArray.GetOr(m_key);
}

TBlockColor DrawnCell::TargetColor() const {
    if (Kind() != TSpecialBlock::Nut) return MatchColor();
    return m_level.SpecialBlockNum.GetOr(m_key) == 2 ? TBlockColor::Nut2 : TBlockColor::Nut1;
}

void DrawnCell::PutPiece(TBlockColor color) {
    SetKind(TSpecialBlock::Normal);
    m_level.ColorArray.Set(m_key, color);
}

void DrawnCell::PutCalmPiece() {
    const int colors = std::min(m_level.ColorCount, BoardGeometry::TotalColorCount);
    const int first = engine::Random::Range(0, colors);
    TBlockColor color = TBlockColor::None;
    for (int i = 0; i < colors; ++i) {
        // Tries the colours in a ring from a random start: with 5 colours and 3 as `first`, these
        // are 4, 5, 1, 2, 3. If each makes a line, the last one tried is used.
        color = static_cast<TBlockColor>((first + i) % colors + 1);
        if (!IsInLine(color)) break;
    }
    PutPiece(color);
}

bool DrawnCell::IsInLine(TBlockColor color) const {
    const auto count = [&](int dx, int dy) {
        int same = 0;
        for (Position next(m_cell.x + dx, m_cell.y + dy); next.IsOnBoard(); next = {next.x + dx, next.y + dy}) {
            if (DrawnCell(m_level, next).MatchColor() != color) break;
            ++same;
        }
        return same;
    };
    // The cell itself isn't counted, so two equal neighbours make three. One left and one right
    // are a line; one left and one above aren't.
    return count(-1, 0) + count(1, 0) >= 2 || count(0, -1) + count(0, 1) >= 2;
}

// Clears first, so no number of the former kind is left. A caller with a number of its own must
// add it afterwards.
void DrawnCell::SetKind(TSpecialBlock kind) {
    m_level.SpecialBlock.Remove(m_key);
    m_level.SpecialBlockNum.Remove(m_key);
    std::erase(m_level.NutsByChance, m_key);
    if (kind == TSpecialBlock::Normal) return;
    m_level.SpecialBlock.Add(m_key, kind);
    if (kind == TSpecialBlock::TimeBomb) m_level.SpecialBlockNum.Add(m_key, m_level.TimeBombCountDown);
}

void DrawnCell::RemovePiece() {
    SetKind(TSpecialBlock::Normal);
    m_level.ColorArray.Remove(m_key);
}

void DrawnCell::RemoveRopes() {
    if (!m_level.Ropes.Contains(m_key)) return;
    for (const TDirection side : std::vector(*m_level.Ropes.At(m_key))) {
        const int next = BoardGeometry::GoTo(m_cell, side).ToInt();
        if (!m_level.Ropes.Contains(next)) continue;
        std::erase(*m_level.Ropes.At(next), BoardGeometry::GetOtherDirection(side));
        // An empty list is removed, so that an entry means a rope.
        if (m_level.Ropes.At(next)->empty()) m_level.Ropes.Remove(next);
    }
    m_level.Ropes.Remove(m_key);
}

void DrawnCell::Tidy() {
    const auto keep = [this](GridFlag flag, auto&... tables) {
        if (!Has(flag)) (tables.Remove(m_key), ...);
    };
    keep(GridFlag::Flower, m_level.Flowers);
    keep(GridFlag::JetBottle, m_level.JetBottles);
    keep(GridFlag::TreasureBox, m_level.TreasureBoxes);
    keep(GridFlag::CollectBox, m_level.CollectBoxes);
    keep(GridFlag::FishBirth, m_level.FishBirths);
    keep(GridFlag::RoundDoor, m_level.RoundDoors, m_level.DoorsData);
    // A hole loses these as well, but its piece is left to the caller.
    if (m_level.GridData[m_cell.x][m_cell.y] != 0) return;
    m_level.ExtendBirths[m_key].reset();
    RemoveRopes();
    if (m_level.specialBlockData) m_level.specialBlockData->TryRemoveBlock(m_cell);
}

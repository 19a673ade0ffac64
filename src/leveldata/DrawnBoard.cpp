#include "leveldata/DrawnBoard.h"

std::optional<EditedBoard::Piece> DrawnBoard::PieceAt(int x, int y) const {
    const int key = Position::ToInt(x, y);
    const TBlockColor* color = m_level.ColorArray.TryGet(key);
    if (color == nullptr) return std::nullopt;
    return Piece{m_level.SpecialBlock.GetOr(key), *color, *color, m_level.SpecialBlockNum.GetOr(key)};
}

EditedBoard::Cell DrawnBoard::CellAt(int x, int y) const {
    const int key = Position::ToInt(x, y);
    Cell cell;
    cell.hp = m_level.CheckFlag(x, y, GridFlag::TreasureBox) ? m_level.TreasureBoxes.GetOr(key)
                                                             : m_level.FishBirths.GetOr(key);
    cell.color = m_level.JetBottles.GetOr(key);
    if (const auto* petals = m_level.Flowers.TryGet(key)) cell.flowerColors = **petals;
    if (const auto* door = m_level.RoundDoors.TryGet(key)) {
        cell.doorOpen = (*door)->at(0) == 1;
        cell.doorOpenRound = (*door)->at(1);
        cell.doorCloseRound = (*door)->at(2);
    }
    if (const auto* turns = m_level.DoorsData.TryGet(key)) cell.doorRound = (*turns)->at(0);
    return cell;
}

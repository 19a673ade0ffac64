// What a tap does to a drawn level, by the brush that ChosenBrush::EditState names. A brush changes the level's tables
// alone; one that fails in the midst of it throws, and its level is to be thrown away. One that refuses says why in the
// editor's hint, and changes nothing.
#pragma once

#include "editor/BrushSettings.h"
#include "editor/ChosenBrush.h"
#include "leveldata/StageData.h"

namespace Brushes {

void Apply(TEditState brush, StageData& level, Position cell, const BrushSettings& settings);

// The cell's piece, or the next petal of its flower.
void ChangeColor(StageData& level, Position cell, TBlockColor color);
// Removes the links of portals and belts that begin or end at the cell.
void DelPortal(StageData& level, Position cell);
// The flags of ChosenBrush::EditingGrid, and all that hangs off them.
void EditStageGrid(StageData& level, Position cell, const BrushSettings& settings);

// Each places a special block, unless the cell has one of that kind.
void EditScrollPaper(StageData& level, Position cell, int hp);
void EditGrassland(StageData& level, Position cell);
void EditExplosive(StageData& level, Position cell, int hp, TBlockColor color);
void EditPaintBucket(StageData& level, Position cell);

}  // namespace Brushes

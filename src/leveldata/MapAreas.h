// Which stages and gates lie in which area of the map: arithmetic over the tables, without a scene. Areas count from 0,
// stages and gates from 1.
#pragma once

#include <string>
#include <vector>

#include "leveldata/TableRecords.h"

namespace MapAreas {

int Count();
// The area that a stage lies in; 0 for one beyond the last area.
int GetMapAreaIndex(int stage);
int FirstStage(int area);
int LastStage(int area);
int StageCount(int area);

// From a button's place in its area, from 0, to its stage, and back.
int GetStageNumFromIndex(int area, int index);
int GetIndexFromStageNum(int stage);

// The picture of the area in which the player's stage lies: it is behind its levels and on the loading cover.
std::string Background();

// The rows of an area's gates, in the order of their numbers.
const std::vector<BlockerData>& Gates(int area);
// The number of the gate behind that stage within its area; 0 where there is none.
int GateNumber(int area, int stage);

}  // namespace MapAreas

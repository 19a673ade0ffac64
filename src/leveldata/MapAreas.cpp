/*
 * Works out areas, stages and gates from two tables of CapsConfig. Only the last stage of each
 * area is stored; first stages, counts and button places all follow from it, so the ends must
 * ascend.
 */
#include "leveldata/MapAreas.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"

int MapAreas::Count() {
    return static_cast<int>(CapsConfig::MapAreaEndStageArray.size());
}

int MapAreas::GetMapAreaIndex(int stage) {
    const std::vector<int>& ends = CapsConfig::MapAreaEndStageArray;
    // The first end that is not below the stage wins: with ends 20 and 50, stage 20 is in area 0
    // and stage 21 in area 1.
    const auto area = std::ranges::find_if(ends, [stage](int end) { return end >= stage; });
    return area == ends.end() ? 0 : static_cast<int>(area - ends.begin());
}

int MapAreas::FirstStage(int area) {
    return area <= 0 ? 1 : LastStage(area - 1) + 1;
}
int MapAreas::LastStage(int area) {
    // `at` throws for an area outside the table.
    return CapsConfig::MapAreaEndStageArray.at(area);
}
int MapAreas::StageCount(int area) {
    return LastStage(area) - FirstStage(area) + 1;
}

int MapAreas::GetStageNumFromIndex(int area, int index) {
    return FirstStage(area) + index;
}
int MapAreas::GetIndexFromStageNum(int stage) {
    return stage - FirstStage(GetMapAreaIndex(stage));
}

std::string MapAreas::Background() {
    return "Area" + std::to_string(GetMapAreaIndex(GlobalVars::CurStageNum) + 1);
}

const std::vector<BlockerData>& MapAreas::Gates(int area) {
    // Static, so the reference returned stays valid after the call.
    static const std::vector<BlockerData> none;
    const std::vector<BlockerData>* gates = CapsConfig::MapBlockers.TryGet(area);
    return gates == nullptr ? none : *gates;
}

int MapAreas::GateNumber(int area, int stage) {
    const std::vector<BlockerData>& gates = Gates(area);
    const auto gate = std::ranges::find(gates, stage, &BlockerData::Stage);
    return gate == gates.end() ? 0 : static_cast<int>(gate - gates.begin()) + 1;
}

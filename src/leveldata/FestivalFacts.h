// The festival whose map the player may be on, as rooms below it ask.
#pragma once

#include <string>

#include "engine/base/Role.h"
#include "leveldata/MapAreas.h"

class FestivalFacts : public engine::Role<FestivalFacts> {
public:
    // The player is on its map, on the way there, or in a level that he started there.
    virtual bool IsFestivalMode() const { return false; }
    virtual int StageId() const { return -1; }  // from 1; -1 without a festival
    // The level file of a stage, counted from 0; throws where there is none.
    virtual std::string StageFile(int stage) const { return {}; }
    // What lies behind its levels and on its loading cover; without a festival, the road's.
    virtual std::string Background() const { return MapAreas::Background(); }
    virtual const char* MapMusic() const { return "MapMusic"; }
};

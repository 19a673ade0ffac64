// The piggy bank as the map sees it: its button at the side, and what a tutorial asks.
#pragma once

#include "map/MapRoles.h"

class PiggyOnMap : public MapPiggy, public engine::Living {
public:
    PiggyOnMap();

    bool IsPiggyOpen() const override;
    int FreeOpenLevel() const override;
    bool IsFreeAndFull() const override;
    void ShowBreak() override;
};

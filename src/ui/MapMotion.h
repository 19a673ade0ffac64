// Whether the map shows something that the player is to follow: no notice covers it meanwhile. The map takes the role.
#pragma once

#include "engine/base/Role.h"

class MapMotion : public engine::Role<MapMotion> {
public:
    virtual bool IsWatched() const { return false; }
};

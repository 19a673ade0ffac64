// The riddles, as rooms below them ask.
#pragma once

#include "engine/base/Role.h"

class RiddleFacts : public engine::Role<RiddleFacts> {
public:
    virtual int Count() const { return 0; }
    // The level that the player is at, counted over all riddles.
    virtual int LevelId() const { return 0; }
};

// The rankings, as the boxes of this room ask.
#pragma once

#include "engine/base/Role.h"

class RankFacts : public engine::Role<RankFacts> {
public:
    // The challenge's ranking is there, so that it shows at once.
    virtual bool IsCached() const { return false; }
};

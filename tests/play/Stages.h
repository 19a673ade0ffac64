// The road, for rooms that stand below its own one: its levels can be told from others, and count for nothing.
#pragma once

#include "play/LevelKind.h"

class Stages : public LevelKind {
public:
    Stages() : LevelKind("Road", Numbers::OfRoad) {}
    bool IsStage() const override { return true; }
};

// The stages of the road, which the map shows one after the other.
#pragma once

#include "play/LevelKind.h"

class RoadLevels : public LevelKind {
public:
    RoadLevels() : LevelKind("Road") {}

    bool TakesHeart() const override { return true; }

    void OnLevelSetUp() override;
    void OnLevelBegins() override;
    void OnLevelWon() override;
};

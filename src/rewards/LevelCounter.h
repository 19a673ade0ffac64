// Counts what the player does in a level, for the daily tasks and the achievements.
#pragma once

#include "play/LevelListener.h"

class LevelCounter : public LevelListener {
public:
    void OnLevelBegins() override;
    void OnCleared(TBlockColor kind, int count) override;
    void OnSpecialMade() override;
    void OnBoosterUsed(PurchasedItem item) override;
};

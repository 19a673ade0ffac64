// Who plays, as rooms below the profile ask. The profile answers; until then a new player does.
#pragma once

#include "engine/base/Role.h"

class StatisticsData;

class PlayerFacts : public engine::Role<PlayerFacts> {
public:
    virtual int Coins() const { return 0; }
    virtual int StageAvailableCount() const { return 1; }
    virtual int FinishedStageCount() const { return 0; }
    // The lifetime statistics; null until they are loaded.
    virtual StatisticsData* Statistics() const { return nullptr; }

    virtual int HardLevel() const { return 0; }  // how skilled, 0 to 3
    virtual int PayLevel() const { return 0; }   // how likely to pay, 0 to 3
    virtual bool IsInPurchaseTest() const { return false; }
    virtual int TestStepChange() const { return 0; }  // counts in the purchase test only
};

// What stands below the window before a level: the panels there ask that window for each other.
#pragma once

#include "engine/base/Role.h"

class LowerPanel : public engine::Role<LowerPanel> {
public:
    // The window is on the screen, and stages that pay are there to be shown.
    virtual bool HasTimeStages() const { return false; }
    virtual void ShowTimeStages() {}
    virtual void ShowRanks() {}
};

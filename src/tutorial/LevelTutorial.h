// The tutorials of levels, as the level controller asks for them. The window that plays them may be destroyed between
// two levels, so it is looked up each time.
#pragma once

#include "play/MoveGate.h"

class LevelTutorial : public MoveGate {
public:
    bool LoadTutorial(int stage) override;
    void Forget() override;
    void Reset() override;
    bool ShowStep(int step) override;
    bool CheckMoveFrom(Position cell) override;
    bool CheckMoveTo(Position cell) override;
    void HideHighLight() override;
    void EndStep() override;
};

// The numbers and switches that go with what a brush places. The editor's window answers with what was typed there, and
// throws where that isn't a number; without it these hold.
#pragma once

#include "core/PuzzleEnums.h"

class BrushSettings {
public:
    virtual ~BrushSettings() = default;

    virtual int GetTreasureBoxCount() const { return 5; }  // keys
    virtual int GetFishBirthCount() const { return 500; }
    virtual bool GetDoorState() const { return true; }  // a round door starts open
    virtual int GetDoorOpenRound() const { return 1; }
    virtual int GetDoorCloseRound() const { return 1; }
    virtual int GetDoorCurrentRound() const { return 0; }
    virtual int GetCollectBoxHp() const { return 5; }
    virtual bool IsCollectBoxEmpty() const { return false; }
    virtual bool IsCollectBoxAsTarget() const { return false; }

    // What a cell gets besides its flags.
    virtual bool IsEditPaper() const { return false; }
    virtual int GetPaperHp() const { return 9; }
    virtual bool IsEditGrass() const { return false; }
    virtual bool IsEditExplosive() const { return false; }
    virtual int GetExplosiveHp() const { return 10; }
    virtual TBlockColor GetExplosiveColor() const { return TBlockColor::Purple; }
    virtual bool IsEditPaintBucket() const { return false; }
};

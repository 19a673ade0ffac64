// The head of a running level: the moves left, the score and the collect targets. A level has one of two, the plain one
// or that of a challenge. Without a head, whatever would wait for it goes on at once.
#pragma once

#include <array>

#include "board/LevelCall.h"
#include "core/PurchasedItem.h"
#include "core/PuzzleEnums.h"
#include "engine/base/Math.h"

class LevelHead {
public:
    virtual ~LevelHead() = default;

    // For a new level: no score, no stars, nothing collected.
    virtual void Reset() {}
    virtual void Show() {}
    virtual void Hide() {}

    virtual void OnChangeStep(int steps) {}
    // The score has risen by so much.
    virtual void OnChangeProgress(int delta) {}
    // The required counts have changed.
    virtual void RefreshTarget() {}
    // A collected piece has arrived at the icon of its slot.
    virtual void PlayCollectTarget(int slot) {}
    // Flies the level's targets from the banner to the head, then makes the call.
    virtual void ShowTarget(const LevelCall& whenShown) { whenShown(); }

    // Where collected pieces fly to, and where extra moves do.
    virtual engine::Vector3 TargetPlace(int slot) const { return {}; }
    virtual engine::Vector3 StepPlace() const { return {}; }
    // The marks of the three stars, from which won ones fly on.
    virtual std::array<engine::Vector3, 3> GetStarsPosition() const { return {}; }
    // For tutorials: lifts a part of the head above their mask, or puts it back. Number 3 is the collect targets.
    virtual void SetHighLight(int highLightUI, bool bHighLight) {}

    // The button that gives a bomb for a video.
    virtual void HideAdsBomb() {}
    // The button that adds one move; what takes its place is shown.
    virtual void HideAddStep() {}

    // Challenge only. Closes the tip; false when none was open.
    virtual bool HideTip() { return false; }
    // The run goes on with this level: its score, and what the player's pets bring.
    virtual void ShowChallengeRun() {}
    // One unit of power for the pet of a colour has arrived; and where it flies to.
    virtual void OnPetPower(TBlockColor color) {}
    virtual engine::Vector3 PetPlace(TBlockColor color) const { return {}; }
    // The booster that a pet had lent was used: the pet's power begins anew.
    virtual void RefreshPetCollectPorgress(PurchasedItem lent) {}
};

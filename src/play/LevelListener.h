// A feature that follows the running level: daily tasks, achievements, events, pets. The level tells its listeners in
// the order in which they were added. Nothing that happens on the simulated board is told, nor in a level that doesn't
// count for the player.
#pragma once

#include "core/PurchasedItem.h"
#include "core/PuzzleEnums.h"

class LevelListener {
public:
    virtual ~LevelListener() = default;

    // The opening board is being built; the player has not seen it yet.
    virtual void OnLevelSetUp() {}
    // Play has started.
    virtual void OnLevelBegins() {}
    // The targets have flown to the head and the boosters are in place.
    virtual void OnTargetsShown() {}

    // The eat of a piece begins; `kind` is its colour, or the target that stands for its special kind.
    virtual void OnPieceEaten(TBlockColor kind) {}
    // Pieces or obstacles of a kind were cleared.
    virtual void OnCleared(TBlockColor kind, int count) {}
    // A match made a special piece.
    virtual void OnSpecialMade() {}
    // The score rose by so many points, bonuses included.
    virtual void OnScoreRises(int points) {}
    // A booster chosen before the level, or given to it, took effect.
    virtual void OnBoosterUsed(PurchasedItem item) {}
    // A move, its cascade and the turns after it are over.
    virtual void OnMoveClosed() {}
    // All targets are met: the level is won, and its end bonus begins.
    virtual void OnTargetsMet() {}
    // The level is won; its end bonus is paid.
    virtual void OnLevelWon() {}
    // The level was left, won or not.
    virtual void OnLevelLeft() {}
};

// What the level that has just begun took from the player: a heart, boosters, a streak. Whoever leaves before the first
// move has it again. It is stored, so that a game which ends meanwhile, as on a phone during a call, gives it back with
// the next start.
#pragma once

#include "play/LevelListener.h"

class UnplayedLevel : public LevelListener {
public:
    void OnLevelBegins() override { Keep(); }
    void OnTargetsShown() override { Keep(); }
    void OnPieceEaten(TBlockColor kind) override;
    void OnLevelLeft() override { Forget(); }

    // The level is played, or has given back what it took.
    static void Forget();
    // Gives back what the level took that an earlier run has left behind.
    static void Return();

private:
    static void Keep();
};

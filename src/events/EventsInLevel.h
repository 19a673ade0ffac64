// The week's events as a level tells them: what is cleared counts for the collection, the winning streak brings its
// pieces, and a won level takes each of them on.
#pragma once

#include "play/LevelListener.h"

class EventsInLevel : public LevelListener {
public:
    void OnLevelSetUp() override;
    void OnPieceEaten(TBlockColor kind) override;
    void OnCleared(TBlockColor kind, int count) override;
    void OnTargetsShown() override;

    // What the running level has gathered, and what it has at stake: a win pays it.
    struct Gathered {
        int Pieces = 0;  // for the collection
        int Streak = 0;
    };
    static Gathered Stake();
    // The same level is won in a later run of the game.
    static void ReturnStake(const Gathered& gathered);

    // The chosen level is left, and nothing was played: gives back what it took.
    static void ReturnEntry();

    // A level was won; what it opens isn't open yet.
    static void BookWin();
    // The newest stage was won, and nothing holds the next one back.
    static void StageOpened();
};

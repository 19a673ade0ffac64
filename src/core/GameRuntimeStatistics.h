// The counters of one running level. Every board has its own, made new for each level, and nothing stores them.
#pragma once

struct GameRuntimeStatistics {
    int noCollectStepCount = 0;   // moves in a row that collected nothing the level asks for
    int wrongMoveCount = 0;       // swaps in a row that matched nothing
    int wrongMoveTotalCount = 0;  // all of them
    int noBombStepCount = 0;      // moves that made no special piece though one could have been made
    int wrongClickCount = 0;      // touches in a row that chose no swap
    int missBombStepCount = 0;    // as noBombStepCount, but never put back to zero
    int getBombCount = 0;         // matches that made a special piece
    int getBombKeepCount = 0;     // the same, in a row
    double thinkTime = 0;         // seconds between a still board and the next swap, summed up
    double dropEndTime = 0;       // when the player began to think: the board came to rest, or was swapped on
    int addStepCount = 0;         // times that the player bought or won more moves after losing
    int startStep = 0;
    int useStep = 0;       // swaps made
    int addStep = 0;       // moves added to the level
    int useItemCount = 0;  // boosters taken into the level
    int startCoins = 0;
    int watchAdsCount = 0;
    float startPayments = 0;  // money spent in all, before and after the level
    float endPayments = 0;
    int startPaymentCount = 0;
    int endPaymentCount = 0;
    int endCoins = 0;
    int costCoins = 0;         // list prices of the boosters taken into the level
    double startPlayTime = 0;  // real time
};

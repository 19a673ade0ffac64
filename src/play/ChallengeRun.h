// The run of the daily challenge that the player is in, and those he plays against. The challenge keeps it up to date;
// the head of its levels shows it.
#pragma once

#include <string>
#include <vector>

#include "play/CloudChallenge.h"

struct ChallengeRun {
    int CurrChallengeProgress = 0;    // levels passed
    int CurrChallengeScore = 0;       // points so far
    int CurrChallengeRank = 0;        // when the level began, from 1
    int CurrChallengeRankChange = 0;  // places gained by the last level
    int SavedCurrChallengeRank = 0;   // now, as far as it is known
    int CurrChallengeUserCount = 0;   // players in the room; -1 while it is loading
    // Those who are at the same level, the best first. Each has his place there more points, so that no two are equal.
    std::vector<CloudChallenge> CurrLevelChallengeRankList;
    std::vector<CloudChallenge> m_rankList;  // the room, the best first
    int MyRank = 0;  // in the room, from 1; 0 where the player isn't ranked, -1 while it is loading

    static inline ChallengeRun& Current() {
        static ChallengeRun run;
        return run;
    }

    // The player's rank with so many points in this level, from 1.
    int RankWith(int points) const;
};

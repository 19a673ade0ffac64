// The run of the daily challenge that the player is in, and those he plays against. The challenge keeps it up to date;
// the head of its levels shows it.
#pragma once

#include <string>
#include <vector>

struct ChallengeRun {
    // Scores of the challenge have the number of the level above the points.
    static constexpr int LevelUnit = 10'000'000;

    struct Rival {
        int ChallengeScore = 0;
        std::string ChallengeName;
        std::string HeadUrl;
    };

    int CurrChallengeProgress = 0;   // levels passed
    int CurrChallengeScore = 0;      // points so far
    int CurrChallengeRank = 0;       // when the level began, from 1
    int SavedCurrChallengeRank = 0;  // now
    int CurrChallengeUserCount = 0;  // players in the room
    std::vector<int> LevelScores;    // of those who are at the same level
    std::vector<Rival> m_rankList;   // the room, the best first
    int MyRank = 0;                  // in that list, from 1; 0 where the player isn't on it

    static inline ChallengeRun& Current() {
        static ChallengeRun run;
        return run;
    }

    // The player's rank with so many points in this level.
    int RankWith(int points) const;
};

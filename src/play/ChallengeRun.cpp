#include "play/ChallengeRun.h"

#include <algorithm>

int ChallengeRun::RankWith(int points) const {
    const int64_t score = int64_t{CurrChallengeProgress + 1} * CloudChallenge::LevelUnit + points;
    const auto passed = std::ranges::count_if(
        CurrLevelChallengeRankList, [score](const CloudChallenge& rival) { return rival.ChallengeScore <= score; });
    // The rank and the rivals come in two answers, and others play on between them.
    return std::max(1, CurrChallengeRank - static_cast<int>(passed));
}

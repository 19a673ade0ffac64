#include "play/ChallengeRun.h"

#include <algorithm>

int ChallengeRun::RankWith(int points) const {
    const int64_t score = int64_t{CurrChallengeProgress + 1} * CloudChallenge::LevelUnit + points;
    const auto better = std::ranges::count_if(
        CurrLevelChallengeRankList, [score](const CloudChallenge& rival) { return rival.ChallengeScore > score; });
    return CurrChallengeRank - static_cast<int>(CurrLevelChallengeRankList.size()) + static_cast<int>(better);
}

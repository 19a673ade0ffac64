#include "play/ChallengeRun.h"

#include <algorithm>

int ChallengeRun::RankWith(int points) const {
    const int64_t score = int64_t{CurrChallengeProgress + 1} * LevelUnit + points;
    const auto better = std::ranges::count_if(LevelScores, [score](int rival) { return rival > score; });
    return CurrChallengeRank - static_cast<int>(LevelScores.size()) + static_cast<int>(better);
}

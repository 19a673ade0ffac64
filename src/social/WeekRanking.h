// Who has earned the most reputation in this week's challenges: the best hundred.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Life.h"

class CloudGameUser;

struct CloudChallengeMonthData {
    std::string UserName = {};
    int Reputation = 0;
    std::string Head = {};
    std::string UserId = {};

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("Reputation", Reputation);
        fields("Head", Head);
        fields("UserName", UserName);
        fields("UserId", UserId);
    }
};

class WeekRanking : public engine::Living {
public:
    static inline WeekRanking* Instance = nullptr;
    WeekRanking();
    ~WeekRanking();

    std::vector<CloudChallengeMonthData> ChallengeWeekList;  // the best first
    int ChallengeWeekRank = 0;                               // the player's place in it, from 1; 0 for none

    // What the player has earned this week, by his record, and a reward that is added to it. The first one of a week
    // begins anew.
    static int Reputation(const CloudGameUser& player);
    static void Add(CloudGameUser& player, int reputation);
    // The key of the record that tells when that was last.
    static constexpr const char* DayKey = "PeriodRankDay";

    // Sends the player's own reputation of the week. The back end finds its place.
    void UploadMonthChallengeData() const;
    // Loads the list. One of the two runs, where it is given.
    void GetChallengeWeekRank(const engine::Call& onSuccess, const engine::Call& onError);

private:
    void PlaceOwn(const CloudGameUser& player);

    int m_listedWeek = 0;
};

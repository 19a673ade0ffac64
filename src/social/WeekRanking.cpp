#include "social/WeekRanking.h"

#include <algorithm>

#include "cloud/CloudObject.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "social/Player.h"

namespace {

constexpr int Places = 100;
constexpr const char* BucketName = "ChallengeWeekRank";

int PresentWeek() {
    return TypeExtend::WeekOfYear(GlobalVars::ServerTime());
}

}  // namespace

WeekRanking::WeekRanking() {
    Instance = this;
}
WeekRanking::~WeekRanking() {
    Instance = nullptr;
}

void WeekRanking::UploadMonthChallengeData() const {
    const CloudGameUser* const player = Player();
    if (player == nullptr) return;
    const int reputation = player->PeriodRankScore;
    const bool isFull = m_listedWeek == PresentWeek() && ChallengeWeekList.size() >= Places;
    if (reputation <= 0 || (isFull && ChallengeWeekList.back().Reputation >= reputation)) return;
    const auto row = CloudBucket(BucketName).CreateNewObj();
    row->Set("Reputation", reputation);
    row->Set("Head", player->HeadUrl.Get());
    row->Set("UserName", player->DisplayName());
    row->Set("UserId", player->UserId());
    row->Save();
}

void WeekRanking::GetChallengeWeekRank(const engine::Call& onSuccess, const engine::Call& onError) {
    using List = std::vector<CloudChallengeMonthData>;
    const int week = PresentWeek();
    CloudQuery query(CloudClause::Equals("Week", week));
    query.SortByDesc("Reputation");
    query.SetLimit(Places);
    const auto take = [=, this](const List& list, const CloudObjects&, const CloudRequestState& state) {
        const CloudGameUser* const player = Player();
        const bool isLoaded = state.ResponseSuccess && player != nullptr;
        if (isLoaded) {
            ChallengeWeekList = list;
            m_listedWeek = week;
            std::ranges::stable_sort(ChallengeWeekList, std::greater(), &CloudChallengeMonthData::Reputation);
            const auto own = std::ranges::find(ChallengeWeekList, player->UserId(), &CloudChallengeMonthData::UserId);
            const bool isThere = own != ChallengeWeekList.end();
            ChallengeWeekRank = isThere ? static_cast<int>(own - ChallengeWeekList.begin()) + 1 : 0;
            if (isThere) {
                own->Head = player->HeadUrl;
                own->UserName = player->DisplayName();
            }
        }
        if (const engine::Call& call = isLoaded ? onSuccess : onError) call();
    };
    CloudBucket(BucketName).Query<CloudChallengeMonthData>(query, Tied(take));
}

/*
 * Keeps the player's reputation of the week in his own record and the list of the best in memory.
 * Add and Reputation work on the record alone; GetChallengeWeekRank loads the list, and PlaceOwn
 * then fits the record into it. UploadMonthChallengeData uses that list to spare rows that
 * couldn't get in.
 */
#include "social/WeekRanking.h"

#include <algorithm>

#include "cloud/CloudObject.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "social/ChallengeResults.h"
#include "social/Player.h"

namespace {

constexpr int WeekPlaces = 100;
constexpr const char* WeekBucket = "ChallengeWeekRank";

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

int WeekRanking::Reputation(const CloudGameUser& player) {
    const std::string last = player.Get<std::string>(DayKey);
    // A record without its own day for the ranking falls back to the day of the last challenge. If
    // neither can be read, the score is 0.
    const auto day = ChallengeResults::ReadDay(last.empty() ? player.ChallengeDay.Get() : last);
    // The year is compared too, since week numbers come again each year.
    const bool isOfWeek =
        day && day->Year() == GlobalVars::ServerTime().Year() && TypeExtend::WeekOfYear(*day) == PresentWeek();
    return isOfWeek ? player.PeriodRankScore.Get() : 0;
}

void WeekRanking::Add(CloudGameUser& player, int reputation) {
    // The old score must be read before the day is set, or last week's would count as this week's.
    // With 50 on record, 20 more make 70 in the same week but 20 in a new one.
    player.PeriodRankScore = Reputation(player) + reputation;
    player.Set(DayKey, TypeExtend::ToChallengeDay(GlobalVars::ServerTime()));
}

void WeekRanking::UploadMonthChallengeData() const {
    const CloudGameUser* const player = Player();
    if (player == nullptr) return;
    const int reputation = Reputation(*player);
    // A list from another week says nothing about this one. In a full list that ends with 300, a
    // score of 300 isn't sent, but 301 is.
    const bool isFull = m_listedWeek == PresentWeek() && ChallengeWeekList.size() >= WeekPlaces;
    if (reputation <= 0 || (isFull && ChallengeWeekList.back().Reputation >= reputation)) return;
    const auto row = CloudBucket(WeekBucket).CreateNewObj();
    row->Set("Reputation", reputation);
    row->Set("Head", player->HeadUrl.Get());
    row->Set("UserName", player->DisplayName());
    row->Set("UserId", player->UserId());
    row->Save();
}

void WeekRanking::GetChallengeWeekRank(const engine::Call& onSuccess, const engine::Call& onError) {
    using List = std::vector<CloudChallengeMonthData>;
    // Taken once, so the answer is filed under the week that was asked for even if a new one has
    // begun meanwhile.
    const int week = PresentWeek();
    CloudQuery query(CloudClause::Equals("Week", week));
    query.SortByDesc("Reputation");
    query.SetLimit(WeekPlaces);
    const auto take = [=, this](const List& list, const CloudObjects&, const CloudRequestState& state) {
        const CloudGameUser* const player = Player();
        const bool isLoaded = state.ResponseSuccess && player != nullptr;
        if (isLoaded) {
            ChallengeWeekList = list;
            // PlaceOwn may upload, and the upload checks this week, so it is set before.
            m_listedWeek = week;
            PlaceOwn(*player);
        }
        (isLoaded ? onSuccess : onError)();
    };
    CloudBucket(WeekBucket).Query<CloudChallengeMonthData>(query, Tied(take));
}

// The player's row has the present name and head. Where his last reputation got lost on the way there, it is sent
// again.
void WeekRanking::PlaceOwn(const CloudGameUser& player) {
    const auto find = [&] {
        return std::ranges::find(ChallengeWeekList, player.UserId(), &CloudChallengeMonthData::UserId);
    };
    const auto sort = [this] {
        std::ranges::stable_sort(ChallengeWeekList, std::greater(), &CloudChallengeMonthData::Reputation);
    };
    sort();
    const int reputation = Reputation(player);
    auto own = find();
    if (reputation > (own == ChallengeWeekList.end() ? 0 : own->Reputation)) {
        // Sent before the own row changes. If that were the last of a full list and rose from 40
        // to 60 first, the upload would compare 60 with 60 and send nothing.
        UploadMonthChallengeData();
        if (own == ChallengeWeekList.end()) own = ChallengeWeekList.insert(own, {.UserId = player.UserId()});
        own->Reputation = reputation;
        sort();
        ChallengeWeekList.resize(std::min<size_t>(ChallengeWeekList.size(), WeekPlaces));
        // Sorting and cutting have moved the rows, so the old iterator no longer fits. The
        // player's row may even be the one that was cut off, which gives rank 0.
        own = find();
    }
    const bool isThere = own != ChallengeWeekList.end();
    ChallengeWeekRank = isThere ? static_cast<int>(own - ChallengeWeekList.begin()) + 1 : 0;
    if (!isThere) return;
    own->Head = player.HeadUrl;
    own->UserName = player.DisplayName();
}

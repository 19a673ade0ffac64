#include "social/FriendNominations.h"

#include <numeric>
#include <set>

#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudObject.h"
#include "core/GlobalVars.h"
#include "core/ServerFlag.h"
#include "profile/LocalUser.h"
#include "social/FriendList.h"

namespace {

CloudBucket Today() {
    return CloudBucket(FriendNominations::TodaysBucket());
}

bool IsLoggedIn() {
    return CloudLoginManager::Instance != nullptr && CloudLoginManager::Instance->IsLoggedIn();
}

}  // namespace

std::string FriendNominations::TodaysBucket() {
    const engine::DateTime now = CloudLoginManager::Instance->CurrentUser()->ServerTime();
    return "GameFriendNomination" + std::to_string(now.Year()) + std::to_string(now.DayOfYear());
}

bool FriendNominations::CheckUserQuality() {
    const int friends = ServerFlag::Instance().GetIntFlag("FriendCount"),
              stage = ServerFlag::Instance().GetIntFlag("FriendPassStage");
    return friends != 0 && stage != 0 && static_cast<int>(FriendList::All().size()) < friends &&
           CloudLoginManager::Instance->CurrentUser()->FinishedStageCount >= stage;
}

bool FriendNominations::RefreshFriendsNomination() {
    if (!IsLoggedIn() || LocalUser::Current.IsDefaultName() || !CheckUserQuality()) return false;
    if (!LocalUser::CheckEveryDayFlag("FriendNomination")) return false;
    const CloudGameUser& player = *CloudLoginManager::Instance->CurrentUser();
    const std::vector<int>& stars = player.Stars.Get();
    const auto entry = Today().CreateNewObj();
    entry->Set("AvailabeStage", player.AvailabeStage.Get());
    entry->Set("FriendCount", static_cast<int>(player.Friends.size()));
    entry->Set("Reputation", player.ChallengeReputation.Get());
    entry->Set("UserId", player.UserId());
    entry->Set("DisplayName", player.DisplayName());
    entry->Set("HeadUrl", player.HeadUrl.Get());
    entry->Set("TotalStar", std::to_string(std::accumulate(stars.begin(), stars.end(), 0)));
    entry->Save(engine::Free([](CloudObject* saved, const CloudRequestState&) {
        if (saved != nullptr) CloudLog::Log("[kiicloud]Set user to FriendsNomination!");
    }));
    return true;
}

void FriendNominations::RemoveFriendsNomination(const std::string& userId) {
    static std::set<std::string> s_removed;  // once a run
    if (!IsLoggedIn() || !s_removed.insert(userId).second) return;
    Today().Query(CloudQuery(CloudClause::Equals("_owner", userId)),
                  engine::Free([](const CloudObjects& entries, const CloudRequestState&) {
                      if (!entries.empty()) entries.front()->Delete();
                  }));
}

void FriendNominations::GetNominationFriends(const Found& onSuccess, const engine::Call& onError) {
    constexpr int PageSize = 10;
    const auto take = [=](const std::vector<CloudFriendNomination>& records, const CloudObjects&,
                          const CloudRequestState&) {
        std::vector<CloudFriendNomination> players;
        std::set<std::string> known{CloudLoginManager::Instance->CurrentUser()->UserId()};
        for (const CloudFriendNomination& one : records)
            if (FriendList::GetFriend(one.UserId) == nullptr && known.insert(one.UserId).second) players.push_back(one);
        if (players.empty()) return onError();
        onSuccess(players);
    };
    if (!IsLoggedIn()) return onError();
    Today().Count(CloudQuery(), engine::Free([=](int count, const CloudRequestState& state) {
                      if (!state.ResponseSuccess) return onError();
                      const int first = count > PageSize ? GlobalVars::Seed.Next(0, count - PageSize + 2) : 0;
                      CloudQuery query;
                      query.SortByDesc("_created");
                      query.SetLimit(PageSize);
                      query.NextPaginationKey = std::to_string(PageSize) + "/" + std::to_string(first);
                      Today().Query<CloudFriendNomination>(query, engine::Free(take));
                  }));
}

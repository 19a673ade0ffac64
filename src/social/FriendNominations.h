// Players who could use more friends are suggested to each other. Each day has a list of its own on the back end; who
// is far enough on puts himself there once a day.
#pragma once

#include <string>
#include <vector>

#include "cloud/CloudBucket.h"
#include "engine/base/Life.h"

struct CloudFriendNomination {
    int AvailabeStage = 0;
    int FriendCount = 0;
    int Repuation = 0;
    std::string UserId;
    int TotalStar = 0;
    std::string DisplayName;
    std::string HeadUrl;
    bool HasSendRequest = false;  // since the list was loaded

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("AvailabeStage", AvailabeStage);
        fields("FriendCount", FriendCount);
        fields("Reputation", Repuation);
        fields("UserId", UserId);
        fields("TotalStar", TotalStar);
        fields("DisplayName", DisplayName);
        fields("HeadUrl", HeadUrl);
    }
};

namespace FriendNominations {

// Puts the player on today's list, unless he is there, has no name, or has friends enough. Answers whether he does.
bool RefreshFriendsNomination();
// The bucket of this day's list, by the back end's clock.
std::string TodaysBucket();
// Whether the operator's switches let him.
bool CheckUserQuality();
// Takes a player off today's list again, who has no place for more friends.
void RemoveFriendsNomination(const std::string& userId);

// Ten players from a random place of today's list, without the player and his friends. One of the two runs; the second
// also where nobody is left.
using Found = engine::Callback<void(const std::vector<CloudFriendNomination>& players)>;
void GetNominationFriends(const Found& onSuccess, const engine::Call& onError);

}  // namespace FriendNominations

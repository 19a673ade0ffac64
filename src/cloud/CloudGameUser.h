// A player's record as the game sees it: its keys by name, and what he shares with others.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudBackUpData.h"
#include "cloud/CloudFriendData.h"
#include "cloud/CloudInviteData.h"
#include "cloud/CloudKey.h"
#include "cloud/CloudMessageData.h"
#include "cloud/CloudUser.h"
#include "cloud/CloudUserPublicData.h"
#include "cloud/CloudUserUseCode.h"
#include "engine/base/Event.h"

// How an account came about. The numbers are stored.
enum class KiiUserType : int { NewAnonymousUser, NameChangedUser, SocialUser };

class CloudGameUser : public CloudUser {
public:
    CloudKey<int> AvailabeStage{*this, "AvailabeStage"};
    CloudKey<int> FinishedStageCount{*this, "FinishedStageCount"};
    CloudKey<int> TotalStar{*this, "TotalStar"};
    CloudNumbers Stars{*this, "Stars", CloudFriendData::StageCount};
    CloudNumbers Scores{*this, "Scores", CloudFriendData::StageCount};
    CloudNumbers TreeSelectedState{*this, "TreeSelectedState", [] { return 30; }};

    CloudKey<std::string> ChallengeDay{*this, "ChallengeDay"};  // "2026_12_22"
    CloudKey<int> ChallengeLevel{*this, "ChallengeLevel"};
    CloudKey<int> ChallengeScore{*this, "ChallengeScore"};
    CloudKey<int> ChallengeRank{*this, "ChallengeRank"};
    CloudKey<int> PeriodRankScore{*this, "PeriodRankScore"};
    CloudKey<int> ChallengeRoomId{*this, "ChallengeRoomId"};
    CloudKey<int> ChallengeReputation{*this, "ChallengeReputation"};
    CloudKey<int> ChallengeFriendPoint{*this, "ChallengeFriendPoint"};
    int ChallengeCount() const { return Get<int>("ChallengeCount"); }

    CloudKey<std::string> Pets{*this, "Pets"};
    CloudKey<std::string> PetInChallenge{*this, "PetInChallenge"};
    CloudKey<std::string> Archivements{*this, "Archivements"};
    CloudKey<std::string> GrantedPurchases{*this, "GrantedPurchases"};
    CloudKey<std::string> HeadUrl{*this, "HeadUrl"};  // the number of a head, or a picture's address
    CloudKey<int> Sentiment{*this, "Sentiment"};
    CloudKey<KiiUserType> UserType{*this, "UserType"};
    CloudKey<int> FriendHeart{*this, "FriendHeart"};  // hearts from friends today
    CloudKey<int> SendFriendHeart{*this, "SendFriendHeart"};
    CloudKey<engine::DateTime> FriendHeartDay{*this, "FriendHeartDay"};  // on which these two were counted
    CloudKey<std::string> Version{*this, "Version"};                     // of the game that saved the record
    CloudKey<std::string> Statistics{*this, "Statistics"};
    CloudKey<int> InviteCollectStep{*this, "InviteCollectStep"};

    // What the log-in loads.
    std::shared_ptr<CloudUserPublicData> PublicData;
    std::vector<std::shared_ptr<CloudFriendData>> Friends;
    std::vector<std::shared_ptr<CloudMessageData>> Messages;
    std::vector<std::shared_ptr<CloudInviteData>> Invites;
    std::vector<std::shared_ptr<CloudBackUpData>> BackUpDatas;
    std::vector<std::shared_ptr<CloudUserUseCode>> UseCodes;

    // The bucket of the shared records. The public record begins anew in it.
    void SetShareDataBucket(const CloudBucket& bucket);
    // A new shared record, which is not on the back end yet.
    template <typename Record>
    std::shared_ptr<Record> CreatePublicData() const {
        const auto record = std::make_shared<Record>();
        record->LoadFromCloudObject(*m_shareBucket.value().CreateNewObj(), true);
        return record;
    }

    // Sends the record, with the build that has made it. See Update.
    void Save(const Callback& callback);
    // As records name the device's kind.
    static std::string PlatformName();

    // Wipes the player's data on the back end, and the record's keys once that has agreed.
    void Clear(const engine::Call& sucCallBack, const engine::Call& failedCallBack);
    static inline engine::Event<const CloudGameUser& /*user*/, bool /*isCleared*/> ClearEnded;

private:
    std::shared_ptr<const CloudGameUser> Self() const;
    void NoteBuild();

    std::optional<CloudBucket> m_shareBucket;
};

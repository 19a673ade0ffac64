// A friend of its owner, with what he has reached and when he may be asked again.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"
#include "engine/render/Texture.h"

enum class KiiFriendEnterMode : int { SelfJoin, Invite };

class CloudFriendData : public CloudObject {
public:
    CloudFriendData() { Set("DataType", 2); }

    CloudKey<engine::DateTime> SendHeartTime{*this, "Value1"};
    CloudKey<engine::DateTime> RequestHeartTime{*this, "Value2"};
    CloudKey<engine::DateTime> SendHelpTime{*this, "Value3"};
    CloudKey<engine::DateTime> RequestHelpTime{*this, "Value4"};
    CloudKey<std::string> FriendUserId{*this, "Value5"};
    CloudKey<std::string> DisplayName{*this, "Value6"};
    CloudKey<int> AvailabeStage{*this, "Value7"};
    CloudNumbers Stars{*this, "Value8", StageCount};
    CloudNumbers Scores{*this, "Value9", StageCount};
    CloudKey<std::string> HeadUrl{*this, "Value10"};
    CloudKey<int> FinishedStage{*this, "Value11"};
    CloudKey<engine::DateTime> LastLoginTime{*this, "Value12"};
    CloudKey<int> TotalStars{*this, "Value13"};
    CloudKey<std::string> SocialPlateformId{*this, "Value14"};  // empty for a friend made in the game

    engine::TexturePtr HeadImg;
    int Rank = 0;
    bool IsNew = false;
    bool IsDelete = false;
    KiiFriendEnterMode EnterMode = KiiFriendEnterMode::SelfJoin;

    void Check() const override;
    static int StageCount();

    // What has changed while a list was on its way: `fetched` takes over who came since it was asked for, leaves out
    // who went, and keeps until when a friend can't be asked.
    using List = std::vector<std::shared_ptr<CloudFriendData>>;
    static void KeepChanges(const List& before, const List& now, List& fetched);
};

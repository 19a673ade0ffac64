/*
 * Brings up the game's social side as one room, which StartSocial hands out as a plain Room. The
 * room owns the friend list, the inbox, the rankings and the other services as members, so they
 * are there before its constructor body ties them to the rest of the game. Friends reach the map
 * through an adapter, changes and wishes arrive as events, and the side boards and windows are
 * registered by type or by name. A platform on this device joins in only when the environment
 * names a person.
 */
#include "social/SocialRoom.h"

#include "cloud/HeadPictures.h"
#include "cloud/UIConnectWaitting.h"
#include "core/GameEnviroment.h"
#include "economy/EconomyEvents.h"
#include "engine/services/Files.h"
#include "map/MapController.h"
#include "map/MapRoles.h"
#include "social/ChallengeResults.h"
#include "social/ChallengeRewards.h"
#include "social/DailyGifts.h"
#include "social/FriendList.h"
#include "social/FriendNominations.h"
#include "social/Inbox.h"
#include "social/LevelBoards.h"
#include "social/LevelComments.h"
#include "social/LocalPlatform.h"
#include "social/OtherPlayers.h"
#include "social/UIAddFriendRecommend.h"
#include "social/UIChangeName.h"
#include "social/UIFacebookConnect.h"
#include "social/UIFacebookPop.h"
#include "social/UIFacebookSwitchNotice.h"
#include "social/UIFriendsRequest.h"
#include "social/UIInviteFriendsPop.h"
#include "social/UINeedLogin.h"
#include "social/UINewInviteFriends.h"
#include "social/UIRankBottom.h"
#include "social/UISocial.h"
#include "social/UISocialLoginConnect.h"
#include "social/UISocialLogout.h"
#include "social/UIUserInfo.h"
#include "social/UIWeekRankList.h"
#include "social/WeekRanking.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

// Turns FriendList into the few values that the map draws. Friends() builds a new vector at each
// call, so the map sees a change only when it asks again; the handler on Changed in SocialRoom
// makes it do so.
class FriendsOnMap : public MapFriends {
public:
    FriendsOnMap() { Take(); }
    std::vector<MapFriend> Friends() const override {
        std::vector<MapFriend> friends;
        for (const FriendList::Friend& one : FriendList::All())
            friends.push_back(
                {one->DisplayName, HeadPictures::HeadOfOther(one->HeadUrl), one->AvailabeStage, one->TotalStars});
        return friends;
    }
    void SyncFriends() override { FriendList::Instance->SyncFriendsDatas(); }
    void RefreshWindows() override { Inbox::Instance->Refresh(); }
    void RefreshSuggestions() override { FriendNominations::RefreshFriendsNomination(); }
};

class SocialRoom : public Room {
public:
    SocialRoom() {
        m_friends.Changed.Add([] {
            // The list can change while no map is there. Nothing is lost then, since Friends()
            // reads the list afresh.
            if (MapController::Instance != nullptr) MapController::Instance->RefreshMapStages();
        });
        DailyGifts::MergeWithCloud();
        EconomyEvents::HeartsWanted.Add([] { UIFriendsRequest::ShowFriendRequestUI(UIFriendsRequest::Kind::Heart); });
        SideBoard::Of("UserBoard") = {
            .IsShown = [] { return GameEnviroment::Instance().UseChallenge && GameEnviroment::Instance().OpenPet; },
            .Icon = [] { return HeadPictures::GetUserHeadStr(); },
            .OnTap = [] { UIUserInfo::ShowDetailsByUserId(""); }};
        // The board is there in every log-in state but OffLine, so a tap can come while the log-in
        // still runs. That is why OnTap goes through WhenLoggedIn.
        SideBoard::Of("SocialBoard") = {
            .IsShown = [] { return BackEnd::Current().CurrLoginState() != KiiLoginState::OffLine; },
            .Badge = [] { return static_cast<int>(Inbox::Shown().size()); },
            .OnTap = [] { UIConnectWaitting::WhenLoggedIn(UISocial::ShowSocialUI); }};
        // Windows such as UIAddFriend are later fetched by their type with GetUIWindow. A new
        // window of this room gets its line here.
        UIWindowManager::AddClass<UIAddFriend>();
        UIWindowManager::AddClass<UIAddFriendRecommend>();
        UIWindowManager::AddClass<UIChangeName>();
        UIWindowManager::AddClass<UIFriendsRequest>();
        UIWindowManager::AddClass<UIRankBottom>();
        UIWindowManager::AddClass<UISocial>();
        UIWindowManager::AddClass<UIUserInfo>();
        UIWindowManager::AddClass<UIWeekRankList>();
        UIWindowManager::AddClass<UIFacebookConnect>();
        UIWindowManager::AddClass<UIFacebookPop>();
        UIWindowManager::AddClass<UIFacebookSwitchNotice>();
        UIWindowManager::AddClass<UIInviteFriendsPop>();
        UIWindowManager::AddClass<UINeedLogin>();
        UIWindowManager::AddClass<UINewInviteFriends>();
        UIWindowManager::AddClass<UISocialLoginConnect>();
        UIWindowManager::AddClass<UISocialLogout>();
        const std::string& person = GameEnviroment::Instance().person;
        // Without a person m_platform stays null. Whatever every run needs must stand above this
        // line.
        if (person.empty()) return;
        m_platform = std::make_unique<LocalPlatform>(person, engine::Files::ProfileFolder() / "platform.json");
        m_platform->Take();
    }

private:
    // Members are destroyed from the bottom up: m_platform goes first, and m_friendsOnMap, which
    // reads the friend list, goes before m_friends.
    FriendList m_friends;
    Inbox m_inbox;
    OtherPlayers m_others;
    ChallengeResults m_results;
    ChallengeRewards m_rewards;
    WeekRanking m_week;
    LevelBoards m_levelBoards;
    LevelComments m_levelComments;
    FriendsOnMap m_friendsOnMap;
    std::unique_ptr<LocalPlatform> m_platform;
};

}  // namespace

std::unique_ptr<Room> StartSocial() {
    return std::make_unique<SocialRoom>();
}

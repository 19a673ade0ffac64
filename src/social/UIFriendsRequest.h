// The player asks friends for something: all who may be asked today are chosen at first.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "social/FriendList.h"
#include "ui/UIWindow.h"

class UIFriendsRequest : public UIWindow {
public:
    enum class Kind : int { Heart, UnlockHelp };
    static void ShowFriendRequestUI(Kind kind);

    void OnCreate() override;
    void OnShow() override;

private:
    std::vector<FriendList::Friend> CanBeAsked() const;
    CloudKey<engine::DateTime> CloudFriendData::*Until() const;
    void RefreshFriends();
    void Send();

    Kind m_kind = Kind::Heart;
    std::vector<engine::Object> m_listTrans;  // the heads
    std::set<std::string> m_unselected;       // ids of those who won't be asked
};

// The player asks friends for something: all who may be asked today are chosen at first.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "social/FriendList.h"
#include "ui/ListRows.h"
#include "ui/UIWindow.h"

class UIFriendsRequest : public UIWindow {
public:
    enum class Kind : int { Heart, UnlockHelp, RiddleTime };
    static void ShowFriendRequestUI(Kind kind);

    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnCloseWindow() override;

private:
    std::vector<FriendList::Friend> CanBeAsked() const;
    void RefreshFriends();
    void Send();

    Kind m_kind = Kind::Heart;
    engine::Ref<ListRows> m_listTrans;   // the heads
    std::set<std::string> m_unselected;  // ids of those who won't be asked
    bool m_isSending = false;            // then the heads stay as they are
};

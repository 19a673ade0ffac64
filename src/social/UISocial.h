// The player's friends, by their stars, and what other players have sent. It only shows both and asks for changes; see
// FriendList and Inbox.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/scene/Label.h"
#include "social/FriendList.h"
#include "social/Inbox.h"
#include "ui/ListRows.h"
#include "ui/TabBar.h"
#include "ui/UIWindow.h"

class UISocial : public UIWindow {
public:
    // Messages are shown first, where there are some.
    static void ShowSocialUI();

    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnUpdate() override;
    void OnHideEffectPlayOver() override;

private:
    enum Tab { Friends, Messages };

    void SelectTab(int tab);
    void Refresh();
    void ShowEmpty(bool isEmpty, const char* text);

    void RefreshFriends();
    void RefreshMyInfo(const std::vector<FriendList::Friend>& friends) const;
    void ShowFriend(engine::Object row, const FriendList::Friend& one, int rank);
    static void FindFriends();
    void AskForHeart(const FriendList::Friend& one) const;
    void SetDeleteMode(bool isOn);
    void AskToDelete();
    void DeleteSelected();

    // The messages of this opening: those that were read stay, marked, until the window closes.
    void GatherMessages();
    // After a row has gone, the one that moves up doesn't take its tap.
    void HoldTaps();
    void RefreshMessage();
    void ShowMessage(engine::Object row, const Inbox::Message& message);
    void OnReadMessage(engine::Object row, const Inbox::Message& message);
    void ReadAll();
    static void TellOfLimit(ReadAnswer answer);

    TabBar m_tabs;
    engine::Ref<ListRows> m_list1, m_list2;  // of friends and messages
    int m_selectTabIndex = Friends;
    bool m_isStale = false;  // friends or messages have changed; many may at once
    bool m_isNew = false;    // it opens now
    bool m_isDeleting = false;
    std::vector<Inbox::Message> m_listMsg;
    bool m_isReadingAll = false;
    std::set<std::string> m_friendSelects;  // ids of those who are to be deleted
    struct CountDown {
        engine::Ref<engine::Label> Label;
        engine::DateTime End;
    };
    std::vector<CountDown> m_countDowns;
    double m_tapsFrom = 0;
};

// Finds new friends: players who are suggested today, or one whose number the player knows.
#pragma once

#include <vector>

#include "engine/scene/TextInput.h"
#include "social/FriendNominations.h"
#include "ui/ListRows.h"
#include "ui/TabBar.h"
#include "ui/UIWindow.h"

class UIAddFriend : public UIWindow {
public:
    static void ShowAddFriendUI();

    void OnCreate() override;
    // With other players each time.
    void OnOpen() override;

protected:
    // Asks for a name first, where the player has none; false then.
    static bool HasName();
    // Sends the player of that row a request.
    void OnAddFriend(size_t index);

    std::vector<CloudFriendNomination> m_friendNominations;

private:
    enum Tab { Suggestions, Number, None = -1 };

    void SelectTab(int tab);
    void RefreshNominationFriends();
    void RefreshAddFriend() const;
    void AddByNumber();
    void OnCancel();

    TabBar m_tabs;
    int m_selectTabIndex = None;  // until the suggestions are there
    engine::Ref<engine::TextInput> m_numberIdTxt;
    engine::Ref<ListRows> m_list;
};

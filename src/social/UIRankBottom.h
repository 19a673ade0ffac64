// Who did it better, below the windows before and after a level: the friends who have won it, the best players of all,
// and the player's own place. A tap on a head shows the player behind it.
#pragma once

#include <string>
#include <vector>

#include "core/Freshness.h"
#include "engine/base/Life.h"
#include "ui/ListRows.h"
#include "ui/TabBar.h"
#include "ui/UIWindow.h"

class UIRankBottom : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshFriendsRank(); }

    // Fills the chosen tab anew.
    void RefreshFriendsRank();

private:
    enum Tab { Friends, Everybody };
    struct Rival {
        std::string UserId, Name, Head;
        int Score = 0;
        bool IsBetter = false;  // than the player, or as good
    };

    void RefreshFriends();
    void SelectTab(int tab);
    void WaitForLogin();
    void AskForBoard(int stage);
    static std::vector<Rival> FriendsAt(int stage);
    static std::vector<Rival> BestAt(int stage);
    // While some may be missing, nobody knows the player's place.
    void ShowRanks(const std::vector<Rival>& rivals, bool areAll);
    void ShowText(const char* key);

    TabBar m_tabs;
    engine::Ref<ListRows> m_rows;
    int m_currentTap = Friends;
    Freshness m_friendsFreshness;
    engine::Living m_question;  // for the board of the present tab and stage
};

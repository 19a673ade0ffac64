/*
 * Fills a window with a random draw of friends from outside the game, each row with a check box,
 * and a master box that sets them all. Opening draws a first time with an empty action; a later
 * ShowFriends draws afresh, replaces the rows and leaves an action for the close. Rows take their
 * starting state from the master box, so that one is set before they are filled.
 */
#include "social/UIInviteFriendsPop.h"

#include <iterator>

#include "cloud/SocialHeadTexture.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "social/SocialDatas.h"
#include "ui/PlayerName.h"
#include "ui/ScrollingList.h"

namespace {

// In the order of the list, each as likely as another.
std::vector<SocialUser> DrawFriends(size_t count) {
    // A copy, so the draw leaves the shared list whole. With 43 friends and a count of 40, three
    // random ones are struck out; with 40 or fewer nobody goes.
    std::vector<SocialUser> left = SocialDatas::Instance.FriendsOutsideGameList;
    while (left.size() > count) left.erase(left.begin() + GlobalVars::Seed.Next(0, static_cast<int>(left.size())));
    return left;
}

}  // namespace

void UIInviteFriendsPop::OnCreate() {
    UIWindow::OnCreate();
    m_socialHeads = ListRows::Of(mUIObject.Find("Head1"));
    m_selectAllToggle = GetChildComponent<engine::Toggle>("SelectAll");
    m_selectAllToggle->SetChange([this](bool) { SelectAll(); });
    for (const char* name : {"SendBtn", "CloseBtn"}) AddButtonClick(name, [this] { Close(); });
}

void UIInviteFriendsPop::OnOpen() {
    UIWindow::OnOpen();
    constexpr int MostFriends = 40;
    ShowFriends(MostFriends, {});
}

void UIInviteFriendsPop::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    // The field is emptied before the action runs, so no action runs for two closings, and one
    // that sets a new action doesn't lose it.
    std::exchange(m_callBack, {})();
}

void UIInviteFriendsPop::ShowFriends(int limitCount, engine::Call callback) {
    GA::LogEvent("Social:Show Invite Friends Pop Window");
    m_callBack = std::move(callback);
    m_selectAllToggle->SetQuietly(true);
    const std::vector<SocialUser> friends = DrawFriends(static_cast<size_t>(limitCount));
    m_socialHeads->Show(friends.size(), [this, friends](engine::Object head, size_t place) {
        ShowHead(head, place, friends[place].Name, friends[place].ImgUrl);
    });
    mUIObject.Find("Friend").SetActive(!friends.empty());
    mUIObject.Find("Empty").SetActive(friends.empty());
    GetChildComponent<ScrollingList>("DragPanel")->ResetPosition();
}

// The pictures appear one after another.
void UIInviteFriendsPop::ShowHead(engine::Object head, size_t place, const std::string& name,
                                  const std::string& picture) {
    constexpr double First = 0.2, Step = 0.15;
    ShowPlayerName(head.Get<engine::Label>("NameLabel"), name);
    head.Get<engine::Toggle>()->SetQuietly(m_selectAllToggle->IsOn());
    const auto texture = head.Get<SocialHeadTexture>("SocialHead");
    texture->HideImg();
    // Place 0 gets its picture after 0.2 seconds, place 3 after 0.2 + 3 * 0.15 = 0.65.
    Timer::AddDelayFunc(First + Step * static_cast<double>(place),
                        WhileOpen([texture, picture] { texture->DisplayOther(picture); }));
}

void UIInviteFriendsPop::SelectAll() {
    for (const auto& toggle : m_socialHeads->Owner().GetAll<engine::Toggle>())
        toggle->SetQuietly(m_selectAllToggle->IsOn());
}

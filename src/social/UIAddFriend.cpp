/*
 * Runs the window that finds new friends, on two tabs: suggested players and a search by number.
 * OnOpen starts with no tab chosen and asks for the suggestions; their arrival, a failure or the
 * player's own tap then leads to SelectTab, which ends the loading display and draws the tab. Both
 * ways of asking first pass HasName, since friends shall know the player by a name of his own. A
 * row is marked as asked before the server has answered, and the mark is taken back on failure.
 */
#include "social/UIAddFriend.h"

#include "cloud/CloudLoginManager.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GlobalVars.h"
#include "economy/UINoMoreHearts.h"
#include "engine/base/Text.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"
#include "social/FriendList.h"
#include "social/Inbox.h"
#include "social/UIChangeName.h"
#include "social/UIUserInfo.h"
#include "ui/InGameNoticeManager.h"
#include "ui/PlayerName.h"
#include "ui/UIWindowManager.h"
#include "ui/WindowHelper.h"

using engine::Localization::Get;

namespace {

// Numbers up to and including this one are refused before the server is asked: 10000 is turned
// down, 10001 goes out.
constexpr int NumbersFrom = 10000;

void Tell(const char* text) {
    constexpr float NoticeTime = 1.5f;
    InGameNoticeManager::Current().AddNotice(Get(text), NoticeTime);
}

// Answers without a case of their own share the last text, so a new FriendAnswer shows that one
// until it gets its own.
const char* WordsFor(FriendAnswer answer) {
    switch (answer) {
        case FriendAnswer::Friends:
            return "AddFriendDone";
        case FriendAnswer::Asked:
            return "AddFriendMsg2";
        case FriendAnswer::OwnListFull:
            return "CantAddFriend";
        case FriendAnswer::OtherListFull:
            return "MessageOtherFriendsLimit";
        default:
            return "AddFriendMsg3";
    }
}

}  // namespace

void UIAddFriend::ShowAddFriendUI() {
    UIWindowManager::Singleton->GetUIWindow<UIAddFriend>()->PopUp(false);
}

void UIAddFriend::OnCreate() {
    UIWindow::OnCreate();
    m_tabs.Bind(*this, 2, [this](int tab) { SelectTab(tab); });
    for (const int tab : {Suggestions, Number}) m_tabs.ShowCount(tab, 0);
    m_numberIdTxt = GetChildComponent<engine::TextInput>("NumberIdTxt");
    m_list = ListRows::Of(mUIObject.Find("MessageItem"));
    AddButtonClick("AddBtn", [this] { AddByNumber(); });
    AddButtonClick("CancelBtn", [this] { OnCancel(); });
}

void UIAddFriend::OnOpen() {
    UIWindow::OnOpen();
    m_numberIdTxt->SetText("");
    GetChildComponent<engine::Button>("AddBtn")->SetEnabled(true);
    for (const char* part : {"Users", "AddFriend", "Empty"}) mUIObject.Find(part).SetActive(false);
    m_friendNominations.clear();
    // None means that nobody has chosen yet. The calls below tell by it whether they may still
    // switch tabs.
    m_selectTabIndex = None;
    WindowHelper::LoadingData(*this, true, WhileOpen([this] {
        SelectTab(Number);
        Tell("Can't connect server!");
    }));
    // Whoever has chosen a tab meanwhile stays there.
    FriendNominations::GetNominationFriends(WhileOpen([this](const std::vector<CloudFriendNomination>& players) {
                                                // The list is kept even if the player is on the
                                                // number tab, and shows when he changes over. If he
                                                // already waits on the suggestions, SelectTab draws
                                                // them again, now with players.
                                                m_friendNominations = players;
                                                if (m_selectTabIndex != Number) SelectTab(Suggestions);
                                            }),
                                            WhileOpen([this] {
                                                if (m_selectTabIndex == None) SelectTab(Number);
                                            }));
}

void UIAddFriend::SelectTab(int tab) {
    // Each way out of the waiting leads through here, so the loading display ends no matter what
    // chose the tab.
    WindowHelper::LoadingData(*this, false);
    m_selectTabIndex = tab;
    m_tabs.Choose(tab);
    mUIObject.Find("Users").SetActive(tab == Suggestions && !m_friendNominations.empty());
    // This also shows if the player picks the suggestions before they have come; the arriving list
    // then replaces it.
    mUIObject.Find("Empty").SetActive(tab == Suggestions && m_friendNominations.empty());
    mUIObject.Find("AddFriend").SetActive(tab == Number);
    if (tab == Suggestions)
        RefreshNominationFriends();
    else
        RefreshAddFriend();
}

void UIAddFriend::RefreshNominationFriends() {
    m_list->Show(m_friendNominations.size(), [this](engine::Object row, size_t i) {
        const CloudFriendNomination& player = m_friendNominations[i];
        row.Get<engine::Label>("StageNum")->SetText(std::to_string(player.AvailabeStage));
        row.Get<engine::Label>("StarNum")->SetText(std::to_string(player.TotalStar));
        ShowPlayerName(row.Get<engine::Label>("UserName"), player.DisplayName);
        row.Get<engine::Label>("Rank")->SetText(std::to_string(i + 1) + ".");
        row.Get<SocialHeadTexture>("SocialHead")->DisplayOther(player.HeadUrl);
        // The click holds a copy of the id and does not look into m_friendNominations, which
        // OnOpen empties.
        row.Get<engine::Button>("SocialHead")->SetClick([id = player.UserId] { UIUserInfo::ShowDetailsByUserId(id); });
        // A row shows either the mark or the button, so a player who has been asked can't be asked
        // again from it.
        row.Find("State").SetActive(player.HasSendRequest);
        row.Find("HeartBtn").SetActive(!player.HasSendRequest);
        row.Get<engine::Button>("HeartBtn")->SetClick([this, i] { OnAddFriend(i); });
    });
}

void UIAddFriend::RefreshAddFriend() const {
    GetChildComponent<engine::Label>("UserID")->SetText(
        std::to_string(CloudLoginManager::Instance->CurrentUser()->NumberId()));
    m_numberIdTxt->SetText("");
}

// The waiting action is not taken up again after the change of name: the call passed on is empty,
// so the player has to tap once more.
bool UIAddFriend::HasName() {
    if (!LocalUser::Current.NeedChangeName()) return true;
    UIChangeName::ShowChangeNameUI(Get("UIAddFriendChangeName"), {}, UIChangeName::Wanted::OwnName);
    return false;
}

void UIAddFriend::OnAddFriend(size_t index) {
    if (!HasName()) return;
    // Set before the upload, so that the redraw takes the button away at once and a second tap
    // sends nothing.
    m_friendNominations[index].HasSendRequest = true;
    RefreshNominationFriends();
    Inbox::UploadGameMessage(m_friendNominations[index].UserId, KiiMsgType::SendFriendRequest, "", {},
                             Tied([this, id = m_friendNominations[index].UserId] {
                                 // Looks for the player by id, not by index: the window may have
                                 // been opened again by now, with another list or none. Then no
                                 // mark is changed, but the player still learns of the failure.
                                 for (CloudFriendNomination& player : m_friendNominations)
                                     if (player.UserId == id) player.HasSendRequest = false;
                                 RefreshNominationFriends();
                                 Tell("Can't connect server!");
                             }));
}

void UIAddFriend::AddByNumber() {
    if (FriendList::IsFull()) return Tell("CantAddFriend");
    if (!HasName()) return;
    const std::optional<int> number = engine::ParseNumber<int>(m_numberIdTxt->Text());
    // Comes before the test of the range, so that the player's own number gets its own answer
    // whatever its size. Text that is no number has no value and falls to the next line.
    if (number && *number == CloudLoginManager::Instance->CurrentUser()->NumberId()) return Tell("CantAddSelf");
    if (!number || *number <= NumbersFrom) return Tell("AddFriendMsg4");
    Tell("AddFriendMsg1");
    // One request at a time: the button comes back with the answer, or when the window is opened
    // again.
    GetChildComponent<engine::Button>("AddBtn")->SetEnabled(false);
    FriendList::Instance->SendAddGameFriendRequest(*number, Tied([this](FriendAnswer answer) {
        m_numberIdTxt->SetText("");
        GetChildComponent<engine::Button>("AddBtn")->SetEnabled(true);
        Tell(WordsFor(answer));
    }));
}

// In a level, the player still has no heart.
void UIAddFriend::OnCancel() {
    Close();
    if (IsOfLevel(GlobalVars::CurAppFlow())) UIWindowManager::Singleton->GetUIWindow<UINoMoreHearts>()->PopUp(true);
}

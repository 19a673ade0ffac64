/*
 * Asks friends for a heart, for help with unlocking or for less waiting at a riddle. The kind
 * given to ShowFriendRequestUI picks a row of Wishes, and with it the message type and the texts.
 * CanBeAsked decides who is offered; RefreshFriends draws these heads, and Send asks the same
 * friends less those the player has tapped away. What is stored is who is not wanted, so everybody
 * starts out chosen, as does a friend who joins the list later. From Send until the next opening
 * the choice is frozen by m_isSending.
 */
#include "social/UIFriendsRequest.h"

#include <algorithm>

#include "cloud/SocialHeadTexture.h"
#include "core/GlobalVars.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "social/RiddleHelp.h"
#include "social/UIAddFriend.h"
#include "ui/PlayerName.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

namespace {

// What the window says while there are friends to ask, and when nobody is left.
struct Wish {
    KiiMsgType Type;
    const char *Intro, *Empty;
};
// WishOf takes the number of the Kind as the index, so the rows must keep the order of that enum,
// and a new Kind needs a row of its own.
constexpr Wish Wishes[] = {{KiiMsgType::AskHeart, "MessageTip", "FriendGetHeart"},
                           {KiiMsgType::AskUnLockHelp, "MessageTip1", "FriendGetHeart"},
                           {KiiMsgType::AskReduceRiddleTime, "FriendUnlockRiddle", "FriendUnlockRiddle"}};

const Wish& WishOf(UIFriendsRequest::Kind kind) {
    return Wishes[static_cast<int>(kind)];
}

// What it is about, as the message tells.
std::string DataOf(KiiMsgType wish) {
    // Box 2 of riddle 3 gives "3,2", a wish for help at stage 45 gives "45", and a heart needs no
    // data.
    const RiddleBox box = RiddleHelp::Current().NextBox();
    if (wish == KiiMsgType::AskReduceRiddleTime) return std::to_string(box.Riddle) + "," + std::to_string(box.Index);
    return wish == KiiMsgType::AskUnLockHelp ? std::to_string(GlobalVars::CurStageNum) : "";
}

}  // namespace

void UIFriendsRequest::ShowFriendRequestUI(Kind kind) {
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIFriendsRequest>();
    window->m_kind = kind;
    window->PopUp(true);
}

void UIFriendsRequest::OnCreate() {
    UIWindow::OnCreate();
    m_listTrans = ListRows::Of(mUIObject.Find("Head1"));
    AddButtonClick("CloseBtn", [this] { Close(); });
    AddButtonClick("AddFriendBtn", [this] {
        Close();
        UIAddFriend::ShowAddFriendUI();
    });
    AddButtonClick("SendBtn", [this] { Send(); });
    FriendList::Instance->Changed.Add(Tied([this] {
        // Not during a pass: friends who have just been asked about a riddle would vanish from the
        // list one after the other.
        if (Visible() && !m_isSending) RefreshFriends();
    }));
}

void UIFriendsRequest::OnOpen() {
    UIWindow::OnOpen();
    m_unselected.clear();
    // Nothing else sets this back, so each opening of the window allows one pass.
    m_isSending = false;
}

void UIFriendsRequest::OnShow() {
    UIWindow::OnShow();
    // The window may be shown again without being opened anew; the button then stays off if a pass
    // has begun.
    GetChildComponent<engine::Button>("SendBtn")->SetEnabled(!m_isSending);
    RefreshFriends();
}

void UIFriendsRequest::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    if (m_kind == Kind::RiddleTime) RiddleHelp::Current().ShowBox();
}

std::vector<FriendList::Friend> UIFriendsRequest::CanBeAsked() const {
    constexpr size_t MostHeads = 20;
    RiddleHelp& riddles = RiddleHelp::Current();
    // A riddle keeps its own record of who has been asked, so a friend can be asked again for the
    // next riddle. The other wishes follow the rule in FriendList.
    const std::set<std::string> asked = riddles.GetAskedHelpFriends(riddles.NextBox().Riddle);
    std::vector<FriendList::Friend> friends;
    std::ranges::copy_if(FriendList::All(), std::back_inserter(friends), [&](const FriendList::Friend& one) {
        return m_kind == Kind::RiddleTime ? !asked.contains(one->FriendUserId)
                                          : FriendList::Instance->CanBeAsked(one, WishOf(m_kind).Type);
    });
    // Cut after the filter, so that friends who can't be asked take up no place: 25 who pass
    // become 20. The minimum keeps resize from adding null entries to a shorter list.
    friends.resize(std::min(friends.size(), MostHeads));
    return friends;
}

void UIFriendsRequest::RefreshFriends() {
    const std::vector<FriendList::Friend> friends = CanBeAsked();
    m_listTrans->Show(friends.size(), [this, friends](engine::Object head, size_t i) {
        const std::string id = friends[i]->FriendUserId, picture = friends[i]->HeadUrl;
        head.Get<SocialHeadTexture>("SocialHead")->DisplayOther(picture);
        ShowPlayerName(head.Get<engine::Label>("NameLabel"), friends[i]->DisplayName.Get());
        head.Find("Selected").SetActive(!m_unselected.contains(id));
        head.Get<engine::Button>()->SetClick([this, id] {
            if (m_isSending) return;
            // A tap turns the choice around: erase returns 0 if the friend was still chosen, and
            // only then is he put among the unselected.
            if (m_unselected.erase(id) == 0) m_unselected.insert(id);
            RefreshFriends();
        });
    });
    mUIObject.Find("Friend").SetActive(!friends.empty());
    mUIObject.Find("Empty").SetActive(friends.empty());
    GetChildComponent<engine::Label>("IntroText0")->SetText(Get(WishOf(m_kind).Intro));
    GetChildComponent<engine::Label>("EmptyTipTxt")->SetText(Get(WishOf(m_kind).Empty));
}

// One box in the end tells how it went.
void UIFriendsRequest::Send() {
    // The order counts twice: std::max keeps the best answer, and its number picks the text in
    // Texts. With one friend lost, one failure and one success, the box reports the success.
    enum class Answer { IsNoFriend, None, IsAsked };
    struct Pass {
        size_t Waiting = 0;
        Answer Best = Answer::IsNoFriend;
    };
    std::vector<FriendList::Friend> friends = CanBeAsked();
    std::erase_if(friends, [this](const auto& one) { return m_unselected.contains(one->FriendUserId); });
    // The flag is set only if there is somebody to ask, so a tap with nobody chosen does not lock
    // the window.
    if (friends.empty() || std::exchange(m_isSending, true)) return;
    GetChildComponent<engine::Button>("SendBtn")->SetEnabled(false);
    const auto pass = std::make_shared<Pass>();
    pass->Waiting = friends.size();
    const auto end = WhileOpen([pass](Answer answer) {
        constexpr const char* Texts[] = {"FriendNoMore", "Can't connect server!", "UIAskFriendHeartSuccess"};
        pass->Best = std::max(pass->Best, answer);
        if (--pass->Waiting == 0) UIMessageBox::Show(Get(Texts[static_cast<int>(pass->Best)]), false);
    });
    const KiiMsgType wish = WishOf(m_kind).Type;
    // Fixed before the first request, since the next box may belong to another riddle when an
    // answer comes. 0 means that there is nothing to record.
    const int riddle = m_kind == Kind::RiddleTime ? RiddleHelp::Current().NextBox().Riddle : 0;
    for (const FriendList::Friend& one : friends)
        FriendList::Instance->Ask(one, wish, DataOf(wish), engine::Free([id = one->FriendUserId.Get(), riddle, end] {
                                      if (riddle > 0) RiddleHelp::Current().AddAskedHelpFriends(riddle, id);
                                      end(Answer::IsAsked);
                                  }),
                                  engine::Free([id = one->FriendUserId.Get(), end] {
                                      // After a failure the list is searched again: if the friend
                                      // is no longer in it, that is the reason; otherwise it
                                      // counts as a failed connection.
                                      end(FriendList::GetFriend(id) == nullptr ? Answer::IsNoFriend : Answer::None);
                                  }));
}

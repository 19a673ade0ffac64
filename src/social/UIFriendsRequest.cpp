#include "social/UIFriendsRequest.h"

#include <algorithm>

#include "cloud/SocialHeadTexture.h"
#include "core/GlobalVars.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "social/Inbox.h"
#include "social/UIAddFriend.h"
#include "ui/PlayerName.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

void UIFriendsRequest::ShowFriendRequestUI(Kind kind) {
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIFriendsRequest>();
    window->m_kind = kind;
    window->PopUp(true);
}

void UIFriendsRequest::OnCreate() {
    UIWindow::OnCreate();
    m_listTrans = {mUIObject.Find("Head1")};
    AddButtonClick("CloseBtn", [this] { Close(); });
    AddButtonClick("AddFriendBtn", [this] {
        Close();
        UIAddFriend::ShowAddFriendUI();
    });
    AddButtonClick("SendBtn", [this] { Send(); });
    FriendList::Instance->Changed.Add(Tied([this] {
        if (Visible()) RefreshFriends();
    }));
}

void UIFriendsRequest::OnShow() {
    UIWindow::OnShow();
    m_unselected.clear();
    GetChildComponent<engine::Button>("SendBtn")->SetEnabled(true);
    RefreshFriends();
}

CloudKey<engine::DateTime> CloudFriendData::*UIFriendsRequest::Until() const {
    return m_kind == Kind::Heart ? &CloudFriendData::RequestHeartTime : &CloudFriendData::SendHelpTime;
}

std::vector<FriendList::Friend> UIFriendsRequest::CanBeAsked() const {
    constexpr size_t MostHeads = 20;
    std::vector<FriendList::Friend> friends;
    const engine::DateTime now = GlobalVars::ServerTime();
    std::ranges::copy_if(FriendList::All(), std::back_inserter(friends),
                         [&](const FriendList::Friend& one) { return ((*one).*Until()).Get() <= now; });
    friends.resize(std::min(friends.size(), MostHeads));
    return friends;
}

void UIFriendsRequest::RefreshFriends() {
    const std::vector<FriendList::Friend> friends = CanBeAsked();
    while (m_listTrans.size() < friends.size()) m_listTrans.push_back(m_listTrans[0].CloneInPlace());
    for (size_t i = 0; i < m_listTrans.size(); ++i) {
        const engine::Object head = m_listTrans[i];
        head.SetActive(i < friends.size());
        if (!head.IsActive()) continue;
        const std::string id = friends[i]->FriendUserId, picture = friends[i]->HeadUrl;
        head.Get<SocialHeadTexture>("SocialHead")->TryDisplayHead(picture.empty() ? "1" : picture);
        head.Get<engine::Label>("NameLabel")->SetText(PlayerName(friends[i]->DisplayName.Get()));
        head.Find("Selected").SetActive(!m_unselected.contains(id));
        head.Get<engine::Button>()->SetClick([this, id] {
            if (m_unselected.erase(id) == 0) m_unselected.insert(id);
            RefreshFriends();
        });
    }
    m_listTrans[0].Parent().Get<engine::Grid>()->Reposition();
    mUIObject.Find("Friend").SetActive(!friends.empty());
    mUIObject.Find("Empty").SetActive(friends.empty());
    GetChildComponent<engine::Label>("IntroText0")->SetText(Get(m_kind == Kind::Heart ? "MessageTip" : "MessageTip1"));
    GetChildComponent<engine::Label>("EmptyTipTxt")->SetText(Get("FriendGetHeart"));
}

// A friend counts as asked when the message has gone out; one box in the end tells how it went.
void UIFriendsRequest::Send() {
    struct Pass {
        size_t Waiting = 0;
        bool HasAsked = false;
    };
    std::vector<FriendList::Friend> friends = CanBeAsked();
    std::erase_if(friends, [this](const auto& one) { return m_unselected.contains(one->FriendUserId); });
    if (friends.empty()) return;
    const auto pass = std::make_shared<Pass>();
    pass->Waiting = friends.size();
    const auto end = Tied([pass](bool isAsked) {
        pass->HasAsked = pass->HasAsked || isAsked;
        if (--pass->Waiting == 0)
            UIMessageBox::Show(Get(pass->HasAsked ? "UIAskFriendHeartSuccess" : "Can't connect server!"), false);
    });
    GetChildComponent<engine::Button>("SendBtn")->SetEnabled(false);
    const bool isHeart = m_kind == Kind::Heart;
    const std::string data = isHeart ? "" : std::to_string(GlobalVars::CurStageNum);
    for (const FriendList::Friend& one : friends)
        Inbox::UploadGameMessage(one->FriendUserId, isHeart ? KiiMsgType::AskHeart : KiiMsgType::AskUnLockHelp, data,
                                 engine::Free([one, end, until = Until()] {
                                     FriendList::Instance->NoteAsked(one, until, {}, {});
                                     end(true);
                                 }),
                                 engine::Free([end] { end(false); }));
}

/*
 * Shows friends and messages on two tabs and passes the player's wishes on to FriendList and
 * Inbox. When either of these changes, only m_isStale is set, and the next OnUpdate turns any
 * number of changes into one Refresh, which fills the chosen tab alone. Friend rows are built anew
 * from the sorted list, together with the count-downs that OnUpdate keeps running. Message rows
 * come from m_listMsg, which GatherMessages merges with the inbox so that read ones stay in place.
 * Delete mode holds its choice as ids, so it outlives a rebuilding of the rows.
 */
#include "social/UISocial.h"

#include <algorithm>
#include <numeric>

#include "cloud/CloudLoginManager.h"
#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"
#include "social/UIAddFriend.h"
#include "social/UIChangeName.h"
#include "social/UIUserInfo.h"
#include "ui/HudManager.h"
#include "ui/PlayerName.h"
#include "ui/ScrollingList.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Format, engine::Localization::Get;

namespace {

constexpr size_t MostRows = 50;

int SumOf(const std::vector<int>& numbers) {
    return std::accumulate(numbers.begin(), numbers.end(), 0);
}

int StarsOf(const CloudFriendData& one) {
    // The total counts where there is one; otherwise a friend with stars 3, 2 and 1 gets their
    // sum, 6.
    return one.TotalStars > 0 ? one.TotalStars.Get() : SumOf(one.Stars.Get());
}

std::vector<FriendList::Friend> ByStars() {
    std::vector<FriendList::Friend> friends = FriendList::All();
    std::ranges::stable_sort(friends, std::greater(), [](const auto& one) { return StarsOf(*one); });
    friends.resize(std::min(friends.size(), MostRows));
    return friends;
}

// "Yesterday" and so on, in whole days.
std::string LastSeen(const CloudFriendData& one) {
    constexpr int Year = 366;
    const int days = (GlobalVars::ServerTime() - one.LastLoginTime.Get()).Days();
    // Less than a whole day since, or a time ahead of the server's, counts as 0 or below and takes
    // this text without a number.
    if (days <= 0) return Get("FriendLastLogin1");
    return Get("FriendLastLogin", {std::to_string(days >= Year ? 1 : days)});
}

// What the button of a message says.
const char* ActionOf(KiiMsgType type) {
    switch (type) {
        case KiiMsgType::SendGiftHeart:
        case KiiMsgType::SendAskHeart:
            return "UIMessageGetHeart";
        case KiiMsgType::AskReduceRiddleTime:
            return "UIMessageReduceRiddle";
        case KiiMsgType::SendFriendRequest:
            return "UIMessageFriendRequest1";
        default:
            return "UIMessageSendHeart";
    }
}

std::string ContentOf(const CloudMessageData& message) {
    // The number of the type is part of the key, so renumbering KiiMsgType would give messages
    // other texts.
    const std::string text = Get("MessageType" + std::to_string(static_cast<int>(message.MsgType.Get())));
    if (message.MsgType != KiiMsgType::AskReduceRiddleTime) return text;
    const std::vector<int> place = StringHelper::TransStringToIntArray(message.MsgData.Get(), 2);
    // The second number counts from 0 and the names from 1: with 12 and 2 the text gets "12" and
    // UIRiddleName3.
    return Format(text, {std::to_string(place[0]), Get("UIRiddleName" + std::to_string(place[1] + 1))});
}

void TellOfNoAnswer() {
    UIMessageBox::Show(Get("Can't connect server!"), true);
}

bool BringsHeart(const CloudMessageData& message) {
    // The same two types share a caption in ActionOf. Another type that brings a heart has to be
    // added in both places, or its sprite and caption won't agree.
    return message.MsgType == KiiMsgType::SendGiftHeart || message.MsgType == KiiMsgType::SendAskHeart;
}

}  // namespace

void UISocial::ShowSocialUI() {
    UIWindowManager::Singleton->GetUIWindow<UISocial>()->PopUp(false);
}

void UISocial::OnCreate() {
    UIWindow::OnCreate();
    m_tabs.Bind(*this, 2, [this](int tab) { SelectTab(tab); });
    m_list1 = ListRows::Of(mUIObject.Find("FriendItem"));
    m_list2 = ListRows::Of(mUIObject.Find("MessageItem"));
    AddButtonClick("CancelBtn", [this] { Close(); });
    for (const char* name : {"AddFriendBtn", "AddFriendBtn1"}) AddButtonClick(name, FindFriends);
    AddButtonClick("DelFriendBtn", [this] { SetDeleteMode(true); });
    AddButtonClick("DelBtn1", [this] { AskToDelete(); });
    AddButtonClick("DelBtn2", [this] { SetDeleteMode(false); });
    AddButtonClick("OneKeyBtn", [this] { ReadAll(); });
    FriendList::Instance->Changed.Add(Tied([this] { m_isStale = true; }));
    Inbox::Instance->Changed.Add(Tied([this] { m_isStale = true; }));
}

void UISocial::OnOpen() {
    UIWindow::OnOpen();
    m_friendSelects.clear();
    m_listMsg.clear();
    // An earlier pass of ReadAll may have been cut off by the close; its answers no longer come
    // through, so nothing else would switch the button on again.
    m_isReadingAll = false;
    m_isNew = true;
    // Settled by the messages at hand before Load, so those that arrive later don't change the
    // tab.
    m_selectTabIndex = Inbox::Shown().empty() ? Friends : Messages;
    Inbox::Instance->Load();
}

void UISocial::OnShow() {
    UIWindow::OnShow();
    // Whoever comes back from a profile finds the place where he was.
    if (std::exchange(m_isNew, false)) return SelectTab(m_selectTabIndex);
    m_tabs.Choose(m_selectTabIndex);
    Refresh();
}

void UISocial::OnHideEffectPlayOver() {
    UIWindow::OnHideEffectPlayOver();
    m_isDeleting = false;
}

void UISocial::SelectTab(int tab) {
    m_tabs.Choose(tab);
    m_selectTabIndex = tab;
    Refresh();
    GetChildComponent<ScrollingList>(tab == Friends ? "FriendList" : "MessageList")->ResetPosition();
}

void UISocial::Refresh() {
    // Cleared even while the window can't be seen: OnShow refreshes in any case, so no change is
    // lost.
    m_isStale = false;
    if (!Visible()) return;
    m_tabs.ShowCount(Friends, 0);
    m_tabs.ShowCount(Messages, static_cast<int>(Inbox::Shown().size()));
    // Switched on before the rows are filled, since ShowEmpty may switch the panel off again at
    // the end.
    mUIObject.Find("Friend").SetActive(m_selectTabIndex == Friends);
    mUIObject.Find("Message").SetActive(m_selectTabIndex == Messages);
    if (m_selectTabIndex == Friends)
        RefreshFriends();
    else
        RefreshMessage();
}

void UISocial::ShowEmpty(bool isEmpty, const char* text) {
    mUIObject.Find("Empty").SetActive(isEmpty);
    mUIObject.Find("BtnGroup3").SetActive(isEmpty && m_selectTabIndex == Friends);
    if (!isEmpty) return;
    mUIObject.Find(m_selectTabIndex == Friends ? "Friend" : "Message").SetActive(false);
    GetChildComponent<engine::Label>("EmptyMsg")->SetText(Get(text));
}

void UISocial::RefreshFriends() {
    const std::vector<FriendList::Friend> friends = ByStars();
    // ShowFriend adds a count-down for each resting row, so the old ones, bound to labels of the
    // former rows, go first.
    m_countDowns.clear();
    mUIObject.Find("BtnGroup1").SetActive(!m_isDeleting);
    mUIObject.Find("BtnGroup2").SetActive(m_isDeleting);
    RefreshMyInfo(friends);
    m_list1->Show(friends.size(),
                  [=, this, stars = SumOf(LocalUser::Current.StageStars)](engine::Object row, size_t i) {
                      // The player's own place isn't among the rows. With 30 stars and friends at
                      // 50, 30 and 20, the friends get 1, 2 and 4; RefreshMyInfo counts two with
                      // at least 30 and gives the player 3.
                      const bool isBehind = StarsOf(*friends[i]) < stars;
                      ShowFriend(row, friends[i], static_cast<int>(i) + (isBehind ? 2 : 1));
                  });
    ShowEmpty(friends.empty(), "FriendEmpty");
}

void UISocial::RefreshMyInfo(const std::vector<FriendList::Friend>& friends) const {
    LocalUser& user = LocalUser::Current;
    const int stars = SumOf(user.StageStars);
    // This >= must stay the opposite of the < in RefreshFriends, or two would share a place and
    // another stay empty.
    const auto ahead = std::ranges::count_if(friends, [&](const auto& one) { return StarsOf(*one) >= stars; });
    const engine::Object info = mUIObject.Find("MyInfoItem");
    info.Get<engine::Label>("StageNum")->SetText(std::to_string(user.StageAvailableCount.Get()));
    info.Get<engine::Label>("StarNum")->SetText(std::to_string(stars));
    ShowPlayerName(info.Get<engine::Label>("UserName"), user.GetDisplayName());
    info.Get<engine::Label>("Rank")->SetText(std::to_string(ahead + 1));
    info.Get<engine::Label>("FriendCount")
        ->SetText(
            Get("TxtFriendLimit", {std::to_string(friends.size()) + "/" + std::to_string(FriendList::MostFriends)}));
    info.Get<SocialHeadTexture>("SocialHead")->TryDisplayHead(HeadPictures::GetUserHeadStr());
    info.Get<engine::Button>("SocialHead")->SetClick([] { UIUserInfo::ShowDetailsByUserId(""); });
}

void UISocial::ShowFriend(engine::Object row, const FriendList::Friend& one, int rank) {
    const auto setText = [row](const char* label, const std::string& text) {
        row.Get<engine::Label>(label)->SetText(text);
    };
    setText("StageNum", std::to_string(one->AvailabeStage.Get()));
    setText("StarNum", std::to_string(StarsOf(*one)));
    ShowPlayerName(row.Get<engine::Label>("UserName"), one->DisplayName.Get());
    setText("Rank", std::to_string(rank));
    row.Get<SocialHeadTexture>("SocialHead")->DisplayOther(one->HeadUrl);
    row.Get<engine::Button>("SocialHead")->SetClick([id = one->FriendUserId.Get()] {
        UIUserInfo::ShowDetailsByUserId(id);
    });

    // RequestHeartTime is the end of the rest, not its start: 12:00 with the server at 11:45
    // leaves 15 minutes.
    const bool isResting = one->RequestHeartTime.Get() > GlobalVars::ServerTime();
    row.Find("HeartBtn").SetActive(!m_isDeleting && FriendList::Instance->CanBeAsked(one, KiiMsgType::AskHeart));
    row.Find("TimeCount").SetActive(!m_isDeleting && isResting);
    row.Find("State").SetActive(m_isDeleting);
    row.Find("LastLoginTime").SetActive(m_isDeleting);
    if (m_isDeleting) {
        setText("LastLoginTime", LastSeen(*one));
        const std::string id = one->FriendUserId;
        row.Get<engine::Button>("State")->SetSprites(m_friendSelects.contains(id) ? "CheckBox-on" : "CheckBox-off");
        row.Get<engine::Button>("State")->SetClick([this, id] {
            if (m_friendSelects.erase(id) == 0) m_friendSelects.insert(id);
            RefreshFriends();
        });
        return;
    }
    if (isResting) m_countDowns.push_back({row.Get<engine::Label>("TimeCount"), one->RequestHeartTime});
    row.Get<engine::Button>("HeartBtn")->SetClick([this, one] { AskForHeart(one); });
}

// A friend who was away for long gets no message, though the day begins.
void UISocial::AskForHeart(const FriendList::Friend& one) const {
    constexpr double LongAway = 4;  // days
    // Looks the friend up when the request fails, not when it is made, because he may have left
    // the list in between.
    const auto tell = [id = one->FriendUserId.Get()] {
        if (FriendList::GetFriend(id) != nullptr) return TellOfNoAnswer();
        UIMessageBox::Show(Get("FriendNoMore"), true);
    };
    // Parts of a day count: 4 days exactly still ask, 4 days and 3 hours are 4.125 and only let
    // the friend rest.
    if ((GlobalVars::ServerTime() - one->LastLoginTime.Get()).TotalDays() <= LongAway)
        return FriendList::Instance->Ask(one, KiiMsgType::AskHeart, "", {}, WhileOpen(tell));
    FriendList::Instance->LetRest(one->FriendUserId, KiiMsgType::AskHeart);
}

void UISocial::FindFriends() {
    // Hands itself on as the next step, so that once there is a name the same check passes and the
    // search opens.
    if (LocalUser::Current.NeedChangeName())
        return UIChangeName::ShowChangeNameUI(Get("UIAddFriendChangeName"), FindFriends, UIChangeName::Wanted::OwnName);
    UIAddFriend::ShowAddFriendUI();
}

void UISocial::OnUpdate() {
    UIWindow::OnUpdate();
    if (!m_isDeleting) Inbox::Instance->Load();  // no row changes its place under the one who chooses
    if (m_isStale) Refresh();
    if (m_selectTabIndex != Friends) return;
    const engine::DateTime now = GlobalVars::ServerTime();
    // The <= matches the > in ShowFriend: a count-down that is over isn't noted again, so the rows
    // are rebuilt once for it and not on every update.
    const bool isOver = std::ranges::any_of(m_countDowns, [&](const CountDown& one) { return one.End <= now; });
    if (isOver) return RefreshFriends();
    for (const CountDown& one : m_countDowns)
        one.Label->SetText(Get("FriendHeartCountDown", {StringHelper::GetTimeCountDownString(one.End - now)}));
}

void UISocial::SetDeleteMode(bool isOn) {
    m_isDeleting = isOn;
    // Entering and leaving both start with nobody chosen, so a cancelled choice doesn't come back.
    m_friendSelects.clear();
    RefreshFriends();
}

void UISocial::AskToDelete() {
    if (m_friendSelects.empty()) return;
    UIMessageBox::ShowConfirm(Get("DeleteFriendAlert"), true, ClosePopUp, Tied([this] { DeleteSelected(); }),
                              Get("Cancel"), Get("Confirm"));
    UIMessageBox::MustBeSeen();
}

// The friends leave the list one by one, as the answers come.
void UISocial::DeleteSelected() {
    if (StatisticsData* statistics = LocalUser::Current.GameStatistics.get())
        statistics->DeleteFriendCount += static_cast<int>(m_friendSelects.size());
    // The set is taken out of the field first, so nothing that DeleteFriend sets off can change it
    // during the walk.
    for (const std::string& id : std::exchange(m_friendSelects, {}))
        FriendList::Instance->DeleteFriend(id, {}, WhileOpen(TellOfNoAnswer));
    m_isDeleting = false;
    ClosePopUp();
}

void UISocial::HoldTaps() {
    // A row gone at 10 seconds makes OnReadMessage and the dismiss button ignore taps until about
    // 10.33.
    m_tapsFrom = Timer::GetSysTimeSinceStartUp() + 1.0 / 3;
}

void UISocial::GatherMessages() {
    // Known rows keep their order and new ones follow. With A read, B and C unread in m_listMsg
    // and B and D in the inbox, the result is A, B, D: C was neither read nor still there.
    std::vector<Inbox::Message> present = Inbox::Shown(), shown;
    for (const Inbox::Message& message : m_listMsg) {
        const auto same =
            std::ranges::find(present, message->Id(), [](const Inbox::Message& other) { return other->Id(); });
        // A read message keeps its own object with its marks, even if the inbox has it still; an
        // unread one takes the inbox's present object.
        if (same != present.end() || message->IsRead) shown.push_back(message->IsRead ? message : *same);
        // What is left in present afterwards is new. The iterator is used above, before erase
        // makes it invalid.
        if (same != present.end()) present.erase(same);
    }
    std::ranges::move(present, std::back_inserter(shown));
    // New messages stand at the end and are the first to be cut; they get in at a later merge when
    // there is room.
    shown.resize(std::min(shown.size(), MostRows));
    m_listMsg = std::move(shown);
}

void UISocial::RefreshMessage() {
    const size_t before = m_listMsg.size();
    GatherMessages();
    if (m_listMsg.size() < before) HoldTaps();
    m_list2->Show(m_listMsg.size(),
                  [this, shown = m_listMsg](engine::Object row, size_t i) { ShowMessage(row, shown[i]); });
    // Asks the inbox, whose messages ReadAll takes, because m_listMsg also holds rows that are
    // already read.
    GetChildComponent<engine::Button>("OneKeyBtn")->SetEnabled(!m_isReadingAll && !Inbox::Shown().empty());
    ShowEmpty(m_listMsg.empty(), "MsgEmpty");
}

void UISocial::ShowMessage(engine::Object row, const Inbox::Message& message) {
    ShowPlayerName(row.Get<engine::Label>("UserName"), message->DisplayName.Get());
    row.Get<engine::Label>("Content")->SetText(ContentOf(*message));
    const FriendList::Friend sender = FriendList::GetFriend(message->FromUserId);
    const std::string head = sender != nullptr ? sender->HeadUrl : message->HeadUrl;
    row.Get<SocialHeadTexture>("SocialHead")->DisplayOther(head);
    row.Get<engine::Button>("SocialHead")->SetClick([id = message->FromUserId.Get()] {
        UIUserInfo::ShowDetailsByUserId(id);
    });

    const auto act = row.Get<engine::Button>("Btn1"), dismiss = row.Get<engine::Button>("Btn2");
    const bool hasHeart = BringsHeart(*message);
    // Three stages: unread shows the buttons, read without an end shows Busy, and finished shows
    // State.
    act->Owner().SetActive(!message->IsRead);
    dismiss->Owner().SetActive(!message->IsRead);
    row.Find("Busy").SetActive(message->IsRead && !message->IsFinished);
    row.Find("State").SetActive(message->IsFinished);
    act->Owner().Find("Sprite").SetActive(hasHeart);
    const auto caption = act->Owner().Get<engine::Label>("Label");
    caption->Owner().SetLocalX(hasHeart ? -13.f : 0.f);
    caption->SetText(Get(ActionOf(message->MsgType)));
    act->SetClick([this, row, message] { OnReadMessage(row, message); });
    dismiss->SetClick([this, message] {
        if (Timer::GetSysTimeSinceStartUp() < m_tapsFrom) return;
        std::erase(m_listMsg, message);
        Inbox::Instance->Dismiss(message);
        // RefreshMessage can't notice this row's going by the number, since erase has already
        // shortened m_listMsg.
        HoldTaps();
    });
}

void UISocial::OnReadMessage(engine::Object row, const Inbox::Message& message) {
    if (Timer::GetSysTimeSinceStartUp() < m_tapsFrom) return;
    const bool hasHeart = BringsHeart(*message);
    Inbox::Instance->Read(message, WhileOpen([this, row, hasHeart](ReadAnswer answer) {
                              // The heart flies only for one really got, and only while the window
                              // can be seen; a refusal gets its box from TellOfLimit.
                              if (answer == ReadAnswer::Done && hasHeart && Visible())
                                  HudManager::Current().PlayFlyItem(PurchasedItem::Item_AddOneHeart, row, 1, {});
                              TellOfLimit(answer);
                          }));
    GA::LogEvent("Social:Fill A Heart From Inbox");
    m_isStale = true;
}

void UISocial::TellOfLimit(ReadAnswer answer) {
    switch (answer) {
        case ReadAnswer::HeartsFull:
            return UIMessageBox::Show(Get("MessageGetHeartLimit"), true);
        case ReadAnswer::GiftsFull:
            return UIMessageBox::Show(Get("MessageHeartLimit"), true);
        case ReadAnswer::OwnListFull:
            return UIMessageBox::Show(Get("MessageFriendsCountLimit"), true);
        case ReadAnswer::OtherListFull:
            return UIMessageBox::Show(Get("MessageOtherFriendsLimit"), true);
        case ReadAnswer::NoAnswer:
            return TellOfNoAnswer();
        default:
            return;
    }
}

// One box in the end tells of what could not be done.
void UISocial::ReadAll() {
    struct Pass {
        size_t Waiting = 0;
        ReadAnswer Last = ReadAnswer::Done;
    };
    const std::vector<Inbox::Message> messages = Inbox::Shown();
    const auto pass = std::make_shared<Pass>();
    // Set in full before the first Read: an answer that came at once would otherwise count down
    // from 0 or end the pass early.
    pass->Waiting = messages.size();
    m_isReadingAll = m_isStale = true;
    for (const Inbox::Message& message : messages)
        Inbox::Instance->Read(message, WhileOpen([this, pass](ReadAnswer answer) {
                                  // HeartsFull, Done and Gone in this order leave HeartsFull, and
                                  // one box tells of it. Of several refusals the last to come
                                  // wins.
                                  if (answer != ReadAnswer::Done && answer != ReadAnswer::Gone) pass->Last = answer;
                                  if (--pass->Waiting > 0) return;
                                  m_isReadingAll = false;
                                  m_isStale = true;
                                  TellOfLimit(pass->Last);
                                  Inbox::Instance->Load();
                              }));
}

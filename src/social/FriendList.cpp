/*
 * Changes the friends in the player's record and raises Changed for those who show them. Making,
 * ending and syncing friendships wait for the back end's answer before the list is touched. The
 * player may have logged out by then, or the list may have been replaced, so friends are looked up
 * again by user id. Wishes pass through Ask, which holds the friend in m_asked while the message
 * is under way and lets him rest for a day once it has gone out.
 */
#include "social/FriendList.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudServerCodeEntry.h"
#include "cloud/CloudStore.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/services/Json.h"
#include "rewards/DailyTasksManager.h"
#include "social/FriendNominations.h"
#include "social/Inbox.h"
#include "social/OtherPlayers.h"
#include "social/Player.h"

namespace {

using enum CloudRequestState::Refusal;

// Of two reasons against a friendship, the one that the back end tells.
FriendAnswer WhoseListIsFull(const CloudRequestState& state) {
    engine::Json told;
    engine::Guard("refused friendship", [&] { told = engine::ParseJson(state.DataText); });
    // Unreadable data, or any other reason, counts as the player's own list being full.
    const bool isOther = told.is_object() && engine::GetMember<std::string>(told, "reason") == "OtherListFull";
    return isOther ? FriendAnswer::OtherListFull : FriendAnswer::OwnListFull;
}

void SortByStage(std::vector<FriendList::Friend>& friends) {
    // The highest stage comes first, and friends at the same stage keep their order.
    std::ranges::stable_sort(friends, std::greater(), [](const auto& one) { return one->AvailabeStage.Get(); });
}

}  // namespace

FriendList::FriendList() {
    Instance = this;
}
FriendList::~FriendList() {
    Instance = nullptr;
}

const std::vector<FriendList::Friend>& FriendList::All() {
    // Lets the function return a reference even without a player. Otherwise the reference leads
    // into the player's record, so it mustn't be held across a change of the list.
    static const std::vector<Friend> none;
    const CloudGameUser* player = Player();
    return player == nullptr ? none : player->Friends;
}

FriendList::Friend FriendList::GetFriend(const std::string& userId) {
    const auto found =
        std::ranges::find_if(All(), [&](const Friend& one) { return one->FriendUserId.Get() == userId; });
    return found == All().end() ? nullptr : *found;
}

bool FriendList::IsFull() {
    // Friends with an id of the social platform are skipped: 19 made in the game and 30 from the
    // platform don't fill the list, but 20 made in the game do.
    return std::ranges::count_if(All(), [](const Friend& one) { return one->SocialPlateformId.Get().empty(); }) >=
           MostFriends;
}

void FriendList::AgreeToBeFriend(const std::string& userId, const Answered& answer) {
    const CloudGameUser* player = Player();
    if (player == nullptr || !CloudStore::ValidateUserId(userId)) return answer(FriendAnswer::NoAnswer);
    const auto made = player->CreatePublicData<CloudFriendData>();
    made->FriendUserId = userId;
    // The new friend enters the list through Append, only after the back end has accepted him. The
    // player's own id is taken along now, as he may have logged out when the answer comes.
    made->Save(Tied([this, made, userId, answer, me = player->UserId()](CloudObject*, const CloudRequestState& state) {
        if (state.ResponseSuccess) {
            Append(made);
            return answer(FriendAnswer::Friends);
        }
        // Both codes mean that no friendship holds, so an entry still in the list goes first. Then
        // Forbidden leads to a request to the other player, and Missing to the answer Nobody.
        if (state.ResponseCode == Forbidden || state.ResponseCode == Missing) Forget(userId);
        if (state.ResponseCode == Forbidden) return AskForFriendship(userId, answer);
        if (state.ResponseCode == Missing) return answer(FriendAnswer::Nobody);
        if (state.ResponseCode != Taken) return answer(FriendAnswer::NoAnswer);
        const FriendAnswer full = WhoseListIsFull(state);
        // Taken means that one of the two lists is full, and it is that list's owner whose id is
        // passed on here.
        FriendNominations::RemoveFriendsNomination(full == FriendAnswer::OwnListFull ? me : userId);
        answer(full);
    }));
}

void FriendList::Append(const Friend& made) {
    CloudGameUser* const player = Player();
    // Another one may have been loaded meanwhile.
    if (player == nullptr || GetFriend(made->FriendUserId) != nullptr) return;
    player->Friends.push_back(made);
    SortByStage(player->Friends);
    Changed();
}

void FriendList::AskForFriendship(const std::string& userId, const Answered& answer) {
    Inbox::UploadGameMessage(userId, KiiMsgType::SendFriendRequest, "",
                             engine::Free([answer] { answer(FriendAnswer::Asked); }),
                             engine::Free([answer] { answer(FriendAnswer::NoAnswer); }));
}

void FriendList::SendAddGameFriendRequest(int numberId, const Answered& answer) {
    OtherPlayers::Instance->GetOtherUserInfo(numberId, Tied([this, answer](const OtherPlayers::Player& other) {
                                                 if (other == nullptr) return answer(FriendAnswer::Nobody);
                                                 AgreeToBeFriend(other->UserId(), answer);
                                             }));
}

void FriendList::DeleteFriend(const std::string& userId, engine::Call onSuccess, engine::Call onError) {
    CloudServerCodeEntry().Execute("del_friend", {{"id", userId}},
                                   Tied([=, this](const engine::Json&, const CloudRequestState& state) {
                                       if (!state.ResponseSuccess) return onError();
                                       // Comes before onSuccess, so that the caller already sees
                                       // the list without the friend.
                                       Forget(userId);
                                       onSuccess();
                                   }));
}

void FriendList::Forget(const std::string& userId) {
    // Avoids raising Changed for nothing. A friend that was found also proves that Player() isn't
    // null in the next line.
    if (GetFriend(userId) == nullptr) return;
    std::erase_if(Player()->Friends, [&](const Friend& one) { return one->FriendUserId.Get() == userId; });
    Changed();
}

void FriendList::SyncFriendsDatas() {
    if (All().empty()) return;
    CloudLog::Log("[kiiclou] sync friend data on first login everyday!");
    std::vector<std::string> ids;
    for (const Friend& one : All())
        if (const std::string id = one->FriendUserId; !id.empty() && std::ranges::find(ids, id) == ids.end())
            ids.push_back(id);
    if (ids.empty()) return;
    // The list is copied as it stands at the sending, because TakeSynced needs it beside the one
    // that is current when the answer comes.
    CloudServerCodeEntry().Execute(
        "syncfriends", {{"ids", ids}},
        Tied([this, before = All()](const engine::Json& answer, const CloudRequestState& state) {
            if (state.ResponseSuccess) TakeSynced(answer.at("returnedValue").at("friends"), before);
        }));
}

void FriendList::TakeSynced(const engine::Json& records, const std::vector<Friend>& before) {
    CloudGameUser* const player = Player();
    if (player == nullptr) return;
    std::vector<Friend> synced;
    // Each record is guarded by itself, so one that can't be read is left out and the others still
    // come in.
    for (const engine::Json& record : records)
        engine::Guard("a friend's record", [&] {
            const Friend one = player->CreatePublicData<CloudFriendData>();
            one->LoadFromJson(record, *one->BelongBucket);
            one->Check();
            synced.push_back(one);
        });
    // Has to run before the move below, which replaces the current list that it is given.
    CloudFriendData::KeepChanges(before, player->Friends, synced);
    SortByStage(synced);
    player->Friends = std::move(synced);
    Changed();
}

engine::DateTime FriendList::RestsUntil(const Friend& one, KiiMsgType wish) {
    // Only the wish for a heart has a time of its own. All others share SendHelpTime, so one kind
    // of help makes the friend rest for the rest of them, too.
    return wish == KiiMsgType::AskHeart ? one->RequestHeartTime : one->SendHelpTime;
}

bool FriendList::CanBeAsked(const Friend& one, KiiMsgType wish) const {
    // A wish under way has set no time of rest yet, so m_asked has to block the friend until the
    // answer. He can be asked again from the very moment at which his rest ends.
    return RestsUntil(one, wish) <= GlobalVars::ServerTime() && !m_asked.contains(one->FriendUserId);
}

void FriendList::Ask(const Friend& one, KiiMsgType wish, const std::string& data, engine::Call onSuccess,
                     engine::Call onError) {
    // The callbacks keep the id and not the friend, since a sync may put another object in his
    // place before the answer comes.
    const std::string id = one->FriendUserId;
    // Entered before the sending, because both callbacks take it out again.
    m_asked.insert(id);
    Inbox::UploadGameMessage(id, wish, data, Tied([=, this] {
                                 m_asked.erase(id);
                                 // Raises Changed itself for a friend who is still listed, whereas
                                 // the failing branch has to do so on its own.
                                 LetRest(id, wish);
                                 onSuccess();
                             }),
                             Tied([=, this] {
                                 m_asked.erase(id);
                                 Changed();
                                 onError();
                             }));
    Changed();
}

void FriendList::LetRest(const std::string& userId, KiiMsgType wish) {
    // Stands before the lookup, so the task is checked even if the friend has left the list
    // meanwhile.
    if (wish == KiiMsgType::AskHeart) DailyTasksManager::CheckTask(DailyTask::AskHeartsFromFriend3Times);
    const Friend one = GetFriend(userId);
    if (one == nullptr) return;
    (wish == KiiMsgType::AskHeart ? one->RequestHeartTime : one->SendHelpTime) = GlobalVars::ServerTime().AddDays(1);
    // The new time already counts here, without waiting for the save. A wish that went out at
    // 18:00 by the server's time can be repeated from 18:00 on the next day.
    one->Save();
    Changed();
}

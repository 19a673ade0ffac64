#include "cloud/SharedRecords.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudStore.h"
#include "core/BaseApplication.h"

namespace {

using MessagePtr = std::shared_ptr<CloudMessageData>;

// How many messages of a kind may lie in an inbox, and how many stay when there are more.
struct Limit {
    KiiMsgType kind;
    size_t most, kept;
};
constexpr Limit Limits[] = {
    {KiiMsgType::SendFriendRequest, 10, 9},  {KiiMsgType::AskHeart, 10, 9},
    {KiiMsgType::SendGiftHeart, 15, 14},     {KiiMsgType::AskUnLockHelp, 3, 2},
    {KiiMsgType::AskReduceRiddleTime, 3, 2},
};

std::vector<MessagePtr> OfKind(const std::vector<MessagePtr>& messages, KiiMsgType kind, const char* newestBy) {
    std::vector<MessagePtr> found;
    for (const MessagePtr& message : messages)
        if (message->MsgType == kind) found.push_back(message);
    std::ranges::stable_sort(found, std::greater(),
                             [&](const MessagePtr& message) { return message->Get<double>(newestBy); });
    return found;
}

// A load that is under way. The lists are new, so that the player's own are always whole.
struct Loading {
    Loading(std::shared_ptr<CloudGameUser> player, engine::Call success, engine::Call error)
        : user(std::move(player)), onSuccess(std::move(success)), onError(std::move(error)), before(user->Friends) {}

    std::shared_ptr<CloudGameUser> user;
    engine::Call onSuccess, onError;
    CloudBucket bucket{"GameUserShareData"};
    CloudObjects records;

    std::vector<MessagePtr> messages;
    std::vector<std::shared_ptr<CloudFriendData>> before, friends;
    std::vector<std::shared_ptr<CloudUserUseCode>> useCodes;
    std::vector<std::shared_ptr<CloudBackUpData>> backUps;
    std::vector<std::shared_ptr<CloudInviteData>> invites;

    void Sort(CloudObject& record);
    void Finish();

private:
    template <typename Record>
    std::shared_ptr<Record> Append(std::vector<std::shared_ptr<Record>>& list, const CloudObject& record) const {
        const auto made = user->CreatePublicData<Record>();
        made->LoadFromCloudObject(record, true);
        made->Check();
        return list.emplace_back(made);
    }
    void AppendFriend(const CloudObject& record);
};

void Loading::Sort(CloudObject& record) {
    switch (record.Get<int>("DataType")) {
        case 1:
            Append(messages, record);
            break;
        case 2:
            AppendFriend(record);
            break;
        case 3:
            Append(useCodes, record);
            break;
        case 4:
            Append(backUps, record);
            break;
        case 5:
            Append(invites, record);
            break;
        case 6:
            user->PublicData->LoadFromCloudObject(record, true);
            break;
        default:
            break;
    }
}

void Loading::AppendFriend(const CloudObject& record) {
    const std::string id = record.Get<std::string>("Value5");
    const auto isSame = [&](const auto& other) { return other->FriendUserId.Get() == id; };
    if (CloudStore::ValidateUserId(id) && std::ranges::any_of(friends, isSame)) return;
    const auto made = Append(friends, record);
    if (!record.Has("Invite")) return;
    made->EnterMode = KiiFriendEnterMode::Invite;
    made->IsNew = record.Get<std::string>("Invite") == "1";
}

void Loading::Finish() {
    constexpr size_t MostFriends = 50;
    user->Messages = std::move(messages);
    CloudFriendData::KeepChanges(before, user->Friends, friends);
    user->Friends = std::move(friends);
    user->UseCodes = std::move(useCodes);
    user->BackUpDatas = std::move(backUps);
    user->Invites = std::move(invites);
    SharedRecords::ReduceMessageData(*user);

    // The last kinds come first.
    const std::vector<MessagePtr> inbox = std::exchange(user->Messages, {});
    for (int kind = static_cast<int>(KiiMsgType::MAX) - 1; kind > 0; --kind)
        std::ranges::move(OfKind(inbox, static_cast<KiiMsgType>(kind), "_modified"),
                          std::back_inserter(user->Messages));
    std::ranges::stable_sort(user->Friends, std::greater(), [](const auto& f) { return f->AvailabeStage.Get(); });
    user->Friends.resize(std::min(user->Friends.size(), MostFriends));
}

// A record a frame, since there may be hundreds.
engine::Routine SortAll(std::shared_ptr<Loading> load) {
    co_await engine::NextFrame();
    for (const std::shared_ptr<CloudObject>& record : load->records) {
        if (record->Get<std::string>("DataType").empty()) {
            record->Delete();
            continue;
        }
        engine::Guard("shared record", [&] { load->Sort(*record); });
        co_await engine::NextFrame();
    }
    if (!load->records.empty()) load->Finish();
    co_await engine::NextFrame();
    CloudLog::Log("[kiicloud] get user public data! numberid= " + std::to_string(load->user->NumberId()) +
                  " count = " + std::to_string(load->records.size()));
    load->onSuccess();
}

}  // namespace

void SharedRecords::Load(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess, engine::Call onError) {
    const auto load = std::make_shared<Loading>(user, std::move(onSuccess), std::move(onError));
    if (user->PublicData == nullptr) user->SetShareDataBucket(load->bucket);
    const CloudQuery ofPlayer(CloudClause::Equals("_owner", user->UserId()));
    load->bucket.QueryAll(ofPlayer, engine::Free([load](const CloudObjects& found, const CloudRequestState& state) {
                              load->records = found;
                              if (state.ResponseSuccess)
                                  BaseApplication::StartCoroutine(SortAll(load));
                              else if (load->onError)
                                  load->onError();
                          }));
}

void SharedRecords::ReduceMessageData(CloudGameUser& user) {
    constexpr size_t SmallInbox = 20;
    if (user.Messages.size() <= SmallInbox) return;
    for (const Limit& limit : Limits) {
        const std::vector<MessagePtr> messages = OfKind(user.Messages, limit.kind, "_created");
        // A friend's request may still wait for its answer.
        const size_t friends = limit.kind == KiiMsgType::SendFriendRequest ? user.Friends.size() : 0;
        if (messages.size() <= limit.most + friends) continue;
        for (size_t i = limit.kept; i < messages.size(); ++i) {
            std::erase(user.Messages, messages[i]);
            messages[i]->Delete();
        }
    }
}

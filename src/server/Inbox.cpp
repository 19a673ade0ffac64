/*
 * Decides which messages the caller may send, and finds those that a new one answers or repeats.
 * Messages are looked up through Written, by bucket, owner, writer and sender; type and data are
 * then compared one by one where they matter. A second, smaller set of records notes which device
 * took which message. The methods look first and write afterwards, so they rely on the transaction
 * around them.
 */
#include "server/Inbox.h"

#include "server/Friends.h"
#include "server/Request.h"

namespace server {

namespace {

using Reason = Refusal::Reason;
using enum KiiMsgType;

// In no table that players can name.
const Bucket TakenMessages{
    .Name = "TakenMessages", .Keys = {{"Of"}, {"Device"}}, .Groups = {"Of", "Device"}, .Days = 31};

const Bucket& BucketFor(KiiMsgType type) {
    return BucketOfMessages(static_cast<int>(type));
}

// Messages of one kind that lie with `owner` in the name of `sender`. His own are those that he has written, too.
Selection Written(KiiMsgType type, const std::string& owner, const std::string& writer, const std::string& sender) {
    // The example record is not stored. It holds just the keys from which SectionOf works out
    // where such messages lie.
    const Bucket& bucket = BucketFor(type);
    const Record example{.Owner = owner, .Keys = {{"_writer", writer}, {"Value4", sender}}};
    return {.Buckets = {&bucket}, .Section = RecordTable::SectionOf(bucket, example), .Owner = owner};
}

KiiMsgType TypeOf(const Record& message) {
    return static_cast<KiiMsgType>(engine::GetMember<int>(message.Keys, "Value1"));
}

std::string DataOf(const Record& message) {
    return engine::GetMember<std::string>(message.Keys, "Value2");
}

// What an answer answers.
std::optional<KiiMsgType> AskedBy(KiiMsgType answer) {
    if (answer == SendGiftHeart || answer == SendAskHeart) return AskHeart;
    if (answer == AgreeUnLockHelp) return AskUnLockHelp;
    if (answer == SendReduceRiddleTime) return AskReduceRiddleTime;
    return std::nullopt;
}

}  // namespace

void Inbox::CheckSent(const Record& message, const std::string& answered) {
    if (engine::GetMember<std::string>(message.Keys, "Value4") != m_caller.Player)
        throw Refusal(Reason::Forbidden, "a message names its sender");
    if (!message.Keys.contains("Value1")) throw Refusal(Reason::Malformed, "a message without a type");
    const KiiMsgType type = TypeOf(message);
    // A request comes before friendship, so it must pass ahead of the check for friends.
    if (type == SendFriendRequest) return;
    if (!Friends::Lists(m_table, message.Owner, m_caller.Player))
        throw Refusal(Reason::Forbidden, "only friends send this");
    if (const std::optional<KiiMsgType> asked = AskedBy(type)) TakeAnswered(message, *asked, answered);
}

void Inbox::TakeAnswered(const Record& answer, KiiMsgType type, const std::string& id) {
    // The question lies with the caller and was written by the one who now gets the answer. If B
    // asked A for a heart, A's answer has B as its owner, and the search is for AskHeart with A,
    // written and sent by B.
    for (const Record& message : m_table.Select(Written(type, m_caller.Player, answer.Owner, answer.Owner))) {
        const bool isMeant = id.empty() ? DataOf(message) == DataOf(answer) : message.Id == id;
        // The type is compared again because the selection goes by bucket and people, not by type.
        // An answer counts when Delete succeeds, so one question can't be used up by two answers.
        if (isMeant && TypeOf(message) == type && m_table.Delete(message.Id)) return;
    }
    throw Refusal(Reason::Taken, "there is nothing to answer");
}

void Inbox::TakePlaceOfFirst(Record& message) {
    constexpr int64_t HalfDay = 12 * 3'600'000;  // the next one comes a day later
    const KiiMsgType type = TypeOf(message);
    if (type != AskHeart && type != AskReduceRiddleTime) return;
    for (const Record& first : m_table.Select(Written(type, message.Owner, m_caller.Player, m_caller.Player))) {
        const bool isSame = TypeOf(first) == type && DataOf(first) == DataOf(message);
        // Time is in milliseconds. With a first wish at 8:00, one at 19:00 takes its place, but
        // one at 21:00 is new, since 8:00 lies before 9:00.
        if (!isSame || first.Created < m_caller.Time() - HalfDay) continue;
        message.Id = first.Id;
        // Keeping the first time means that repeats don't prolong the half day. The message is
        // changed here but not stored.
        message.Created = first.Created;
        return;
    }
}

bool Inbox::HasRequestOf(const std::string& player) {
    return m_table.Count(Written(SendFriendRequest, m_caller.Player, player, player)) > 0;
}

void Inbox::RemoveRequests(const std::string& player) {
    // Four searches: each of the two may be the recipient, and in each case either may have
    // written the record.
    for (const auto& [owner, sender] : {std::pair(m_caller.Player, player), std::pair(player, m_caller.Player)})
        for (const std::string& writer : {owner, sender})
            for (const Record& request : m_table.Select(Written(SendFriendRequest, owner, writer, sender)))
                m_table.Delete(request.Id);
}

void Inbox::NoteTaken(const std::string& id) {
    // HasTaken must build the same "Of" and "Device", or it looks in another section and finds
    // nothing.
    Record taken{.Owner = m_caller.Player, .Keys = {{"Of", id}, {"Device", m_caller.Device}}};
    m_table.Store(TakenMessages, taken, m_caller);
}

bool Inbox::HasTaken(const std::string& id) {
    const Record taken{.Keys = {{"Of", id}, {"Device", m_caller.Device}}};
    const std::string section = RecordTable::SectionOf(TakenMessages, taken);
    return m_table.Count({.Buckets = {&TakenMessages}, .Section = section, .Owner = m_caller.Player}) > 0;
}

}  // namespace server

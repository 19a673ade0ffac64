/*
 * Keeps friend lists as pairs of records, one owned by each player, and copies into each record
 * some of the friend's progress. Changes to a friendship hold both players' names first, then
 * check, then write both sides in the caller's transaction. Sync and RemovePlayer open their own:
 * they do the long reading outside a write and then write briefly. Removing an account clears what
 * hangs on the player from several tables, in an order where later steps no longer need what
 * earlier ones deleted.
 */
#include "server/Friends.h"

#include <algorithm>
#include <limits>
#include <set>

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "server/Accounts.h"
#include "server/ChallengeRooms.h"
#include "server/CommentCounts.h"
#include "server/Inbox.h"
#include "server/Request.h"

namespace server {

namespace {

using Reason = Refusal::Reason;

constexpr int64_t MostFriends = 20;

const Bucket& FriendBucket() {
    return OneBucket("GameUserShareData", 2);
}

Selection FriendsOf(const std::string& owner) {
    return {.Buckets = {&FriendBucket()}, .Owner = owner};
}

// The friend's id is the record's section and the holder of the list its owner. RemoveAccount
// relies on the same layout in its SQL.
Selection FriendOf(const std::string& owner, const std::string& player) {
    return {.Buckets = {&FriendBucket()}, .Section = player, .Owner = owner};
}

// No more than games can read.
int64_t SumOf(std::string_view numbers) {
    // Parts that aren't numbers count as 0, so "3,x,2" gives 5. The sum is kept in 64 bits and cut
    // to the range of int only at the end.
    int64_t sum = 0;
    while (!numbers.empty()) sum += engine::ParseNumber<int>(engine::TakePart(numbers, ',')).value_or(0);
    return std::clamp<int64_t>(sum, 0, std::numeric_limits<int>::max());
}

// What a friend's record says of a player, from the player's own; nothing where he is gone.
engine::Json ProgressOf(Connection& connection, const std::string& id) {
    constexpr std::pair<const char*, const char*> Copied[] = {
        {"displayName", "Value6"}, {"AvailabeStage", "Value7"}, {"Stars", "Value8"},
        {"Scores", "Value9"},      {"HeadUrl", "Value10"},      {"FinishedStageCount", "Value11"}};
    // A key that the player lacks is left out, so an older value in the friend's record survives
    // the update. For a player who is gone the object stays empty, which Take reports as no
    // change.
    const engine::Json player = Accounts::Load(connection, id);
    engine::Json progress = engine::Json::object();
    if (player.is_null()) return progress;
    for (const auto& [from, to] : Copied)
        if (player.contains(from)) progress[to] = player[from];
    progress["Value12"] = Accounts::LastLogIn(connection, id).ToIso();
    progress["Value13"] = SumOf(engine::GetMember<std::string>(player, "Stars"));
    return progress;
}

// Answers whether anything has changed.
bool Take(const engine::Json& progress, Record& record) {
    // update replaces the keys given and leaves the others, such as Value5, alone. The comparison
    // lets Sync skip a write that would change nothing.
    const engine::Json before = record.Keys;
    record.Keys.update(progress);
    return record.Keys != before;
}

}  // namespace

bool Friends::Lists(RecordTable& table, const std::string& owner, const std::string& player) {
    return table.Count(FriendOf(owner, player)) > 0;
}

bool Friends::IsFull(RecordTable& table, const std::string& player) {
    // With 19 friends there is room for one more, with 20 there is none.
    return table.Count(FriendsOf(player)) >= MostFriends;
}

Record Friends::Make(const std::string& player) {
    if (player == m_caller.Player) throw Refusal(Reason::Malformed, "nobody is his own friend");
    // Held before the checks, so that two calls about the same pair can't both find room or a
    // missing record and both add one.
    HoldBoth(player);
    if (m_connection.Number("SELECT 1 FROM users WHERE id = $1", {player}) != 1)
        throw Refusal(Reason::Missing, "no such player");

    // Each side is looked at separately, and only a missing one is added. A repeated call for an
    // existing friendship therefore needs neither a request nor room, and answers the record that
    // is there.
    std::optional<Record> own = Find(m_caller.Player, player);
    const bool isListed = Lists(m_table, player, m_caller.Player);
    Inbox inbox(m_connection, m_caller);
    // The caller's consent is this call; the other's is his request in the caller's inbox, or the
    // caller's place in his list.
    if (!isListed && !inbox.HasRequestOf(player)) throw Refusal(Reason::Forbidden, "the other player hasn't asked");
    if (!own && IsFull(m_table, m_caller.Player)) throw Refusal(Reason::Taken, "no room for another", "OwnListFull");
    if (!isListed && IsFull(m_table, player)) throw Refusal(Reason::Taken, "no room for another", "OtherListFull");
    if (!own) own = Add(m_caller.Player, player);
    if (!isListed) Add(player, m_caller.Player);
    // Comes last, since the request is the proof that the check above needs.
    inbox.RemoveRequests(player);
    return *own;
}

// In the same order for both, who may be about it at the same moment.
void Friends::HoldBoth(const std::string& player) {
    // The set sorts the ids: when A befriends B while B befriends A, both calls hold the smaller
    // id first, so neither waits for the other in a circle.
    for (const std::string& id : std::set{player, m_caller.Player}) m_connection.Hold(id);
}

std::optional<Record> Friends::Find(const std::string& owner, const std::string& player) {
    std::vector<Record> records = m_table.Select(FriendOf(owner, player));
    return records.empty() ? std::nullopt : std::optional(std::move(records.front()));
}

Record Friends::Add(const std::string& owner, const std::string& player) {
    // Value5 names the friend, and Sync reads it to find whose progress to fetch.
    Record record{.Owner = owner, .Keys = {{"DataType", FriendBucket().DataType}, {"Value5", player}}};
    record.Keys.update(ProgressOf(m_connection, player));
    m_table.Store(FriendBucket(), record, m_caller);
    return record;
}

void Friends::Remove(const std::string& player) {
    // What is held leaves a trace, and anybody can invent ids.
    if (!Lists(m_table, m_caller.Player, player) && !Lists(m_table, player, m_caller.Player)) return;
    HoldBoth(player);
    // Both sides are deleted even if just one list had the other player.
    m_table.DeleteOf(FriendBucket(), m_caller.Player, player);
    m_table.DeleteOf(FriendBucket(), player, m_caller.Player);
}

// Players' own records can be large. They are read while others may write; then only what has changed is written.
engine::Json Friends::Sync(Database& database, const engine::Json& ids, const Caller& caller) {
    // A set, so that an id sent twice is looked up once, and in either dialect's form.
    std::set<std::string> wanted;
    for (const engine::Json& text : ids) wanted.insert(ReadPlayerId(engine::JsonText(text)).value_or(""));
    std::vector<Record> friends;
    std::vector<std::pair<std::string, engine::Json>> changes;  // by the records' ids
    // This may run more than once: friends is assigned anew and changes is cleared, so nothing of
    // a broken try remains.
    database.Read([&](Connection& connection) {
        friends = RecordTable(connection).Select(FriendsOf(caller.Player));
        std::erase_if(friends, [&](const Record& record) {
            return !wanted.contains(engine::GetMember<std::string>(record.Keys, "Value5"));
        });
        changes.clear();
        for (Record& record : friends) {
            engine::Json progress = ProgressOf(connection, record.Keys["Value5"]);
            // Take also updates the copy in friends, so the answer carries the new progress
            // whether or not the write below finds the record.
            if (Take(progress, record)) changes.emplace_back(record.Id, std::move(progress));
        }
    });
    if (!changes.empty())
        database.Write([&](Connection& connection) {
            // Between the read and this write the caller's records may have changed. Each is
            // therefore fetched again by its id, skipped if it is gone, and stored only if the
            // progress still differs.
            connection.Hold(caller.Player);
            RecordTable table(connection);
            for (const auto& [id, progress] : changes)
                if (auto found = table.Find({&FriendBucket()}, id); found && Take(progress, found->second))
                    table.Store(FriendBucket(), found->second, caller);
        });
    engine::Json answer = engine::Json::array();
    for (const Record& record : friends) answer.push_back(record.ToJson(FriendBucket(), caller));
    return answer;
}

void Friends::RemoveAccount() {
    m_connection.Hold(m_caller.Player);
    ChallengeRooms(m_connection, m_caller).Leave();
    // Needs the player's comments to count them by stage, so it must come before his records are
    // deleted.
    CommentCounts(m_connection, m_caller).RemoveOf(m_caller.Player);
    // These are the records in which others list him; his own go with the rest of what he owns.
    m_connection.Run("DELETE FROM records WHERE bucket = $1 AND section = $2",
                     {FriendBucket().StoredName(), m_caller.Player});
    // Bodies are found through the records' owner, so they must go before the records do.
    m_connection.Run("DELETE FROM bodies WHERE id IN (SELECT id FROM records WHERE owner = $1)", {m_caller.Player});
    for (const char* table : {"records", "tokens"})
        m_connection.Run(std::string("DELETE FROM ") + table + " WHERE owner = $1", {m_caller.Player});
    m_connection.Run("DELETE FROM users WHERE id = $1", {m_caller.Player});
    m_connection.Run("DELETE FROM counters WHERE name = $1", {m_caller.Player});
}

bool Friends::RemovePlayer(Database& database, int64_t number) {
    std::string player;
    std::vector<std::string> messages;
    // The player's messages lie with their recipients. To look through all takes long, and players can write meanwhile.
    database.Read([&](Connection& connection) {
        // Without a row the text is empty, which stands for no such player here and after the
        // read.
        player = connection.Text("SELECT id FROM users WHERE number = $1", {number});
        messages.clear();
        if (player.empty()) return;
        std::string day;
        // Sections of messages end in a space and the sender's id, which the LIKE pattern looks
        // for. It begins with a wildcard, hence the long search.
        for (const Bucket* bucket : FindBuckets("GameUserShareData", day))
            if (bucket->May == Others::LeaveMessage)
                connection.Run("SELECT id FROM records WHERE bucket = $1 AND section LIKE '% ' || $2",
                               {bucket->StoredName(), player}, [&](const Row& row) {
                                   messages.push_back(row.Text(0));
                                   return true;
                               });
    });
    if (player.empty()) return false;
    // Friends keeps a reference to the caller, so this must outlive the write.
    const Caller caller{.Player = player, .Now = engine::Time::UtcNow()};
    // Account and messages go in one transaction: either both are removed or neither is.
    database.Write([&](Connection& connection) {
        Friends(connection, caller).RemoveAccount();
        for (const std::string& id : messages) RecordTable(connection).Delete(id);
    });
    return true;
}

}  // namespace server

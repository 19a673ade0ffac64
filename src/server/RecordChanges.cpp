/*
 * Reads, creates, changes and deletes single records on behalf of one player, and throws a Refusal
 * for what he may not do. KindOf or Find first settles which kind of bucket is meant, and that
 * kind's settings decide the rest. A write then locks with Hold, lays the sent keys over the
 * record with Apply, lets TakeSinglePlace or KeepBest reconcile it with an older one, and ends in
 * Store, which checks the whole once more. The locks last until the transaction ends, so each call
 * needs one around it, and whatever a decision rests on must be read after Hold.
 */
#include "server/RecordChanges.h"

#include <algorithm>
#include <array>
#include <set>

#include "server/Bodies.h"
#include "server/CommentCounts.h"
#include "server/Friends.h"
#include "server/Ids.h"
#include "server/Inbox.h"
#include "server/Likes.h"
#include "server/Request.h"

namespace server {

namespace {

using Reason = Refusal::Reason;

constexpr int MostOfPlayer = 1000;

// What every record has, and only the back end writes. Some games send it back.
bool IsFixed(std::string_view key) {
    constexpr std::array<std::string_view, 6> Fixed{"_id", "_owner", "_created", "_modified", "_version", "coverid"};
    return std::ranges::find(Fixed, key) != Fixed.end();
}

// The bucket's kind that these keys name.
const Bucket& KindOf(const std::string& name, const engine::Json& keys, std::string& day) {
    // FindBuckets also fills in the day, which is how Create and TellUnplaced get the Day of their
    // record. For messages the bucket found is only a start, and Value1 picks the kind of message.
    const int type = engine::GetMember<int>(keys, "DataType");
    for (const Bucket* bucket : FindBuckets(name, day))
        if (bucket->DataType == type)
            return bucket->May == Others::LeaveMessage ? BucketOfMessages(engine::GetMember<int>(keys, "Value1"))
                                                       : *bucket;
    throw Refusal(Reason::Forbidden, "no such bucket for players");
}

// What the game is told about a record: the keys that it sent, as they are now, and where the record stands.
engine::Json Told(const Bucket& bucket, const Record& record, const engine::Json& sent, const Caller& caller) {
    engine::Json all = record.ToJson(bucket, caller);
    engine::Json told = engine::Json::object();
    for (const auto& [name, value] : all.items())
        if (IsFixed(name) || sent.contains(name)) told[name] = value;
    return told;
}

engine::Json ToldAsNew(const Record& record, engine::Json told) {
    told["objectID"] = record.Id;
    told["createdAt"] = record.Created;
    told["modifiedAt"] = record.Modified;
    return told;
}

int64_t StageOfComment(const Record& comment) {
    return engine::GetMember<int64_t>(comment.Keys, "Level");
}

// A game whose first answer was lost sends its record again.
bool IsSame(const Bucket& bucket, const Record& one, const Record& other) {
    // A key that a record lacks counts as null, so two records that both lack it agree on it.
    return std::ranges::all_of(bucket.Keys, [&](const Key& key) {
        const std::string name(key.Name);
        return PlainText(key, one.Keys.value(name, engine::Json())) ==
               PlainText(key, other.Keys.value(name, engine::Json()));
    });
}

}  // namespace

engine::Json RecordChanges::Read(const std::string& name, const std::string& id) {
    const Found found = Find(name, id);
    if (found.Kind->IsPrivate() && found.Stored.Owner != m_caller.Player)
        throw Refusal(Reason::Forbidden, "the record of another player");
    return found.Stored.ToJson(*found.Kind, m_caller);
}

engine::Json RecordChanges::Create(const std::string& name, const engine::Json& keys) {
    Record record;
    const Bucket& bucket = KindOf(name, keys, record.Day);
    // Friendships go their own way before anything is filled in or locked here.
    if (bucket.May == Others::BeFriends) return MakeFriends(bucket, keys);
    Fill(bucket, record, keys);

    // This must be settled before the next line, which empties the owner of a record that belongs
    // to a rank and not to a player. Hold then locks the empty name too, so creations in such
    // buckets wait for one another.
    const bool isOwn = record.Owner == m_caller.Player;
    if (bucket.One == Single::OfRank) record.Owner.clear();
    Hold(bucket, record);
    if (!isOwn) CheckStranger(bucket, record, keys);
    // The answers serve only the check of a sent message, which reads them from the keys as sent.
    // They are neither stored nor told.
    record.Keys.erase("Answers");
    // From here on an Id means that an older row is being replaced. Only a record without one is
    // new, and only a new one needs space or a first count of comments.
    TakeSinglePlace(bucket, record);
    if (!isOwn) Inbox(m_connection, m_caller).TakePlaceOfFirst(record);
    if (isOwn && record.Id.empty() && bucket.OwnerKeeps == 0) CheckSpace(name);
    if (bucket.Name == "StageCommentCount" && record.Id.empty()) CommentCounts(m_connection, m_caller).Begin(record);
    Store(bucket, record);
    if (bucket.Name == "StageComment") CommentCounts(m_connection, m_caller).Add(StageOfComment(record), 1);
    return ToldAsNew(record, Told(bucket, record, keys, m_caller));
}

// Answers a result that would get no place in its group as if it had been stored, without writing
// or locking anything. Answers nothing where the record could matter.
std::optional<engine::Json> RecordChanges::TellUnplaced(const std::string& name, const engine::Json& keys) {
    Record record;
    const Bucket& bucket = KindOf(name, keys, record.Day);
    if (bucket.May != Others::TakePlace) return std::nullopt;
    Fill(bucket, record, keys);
    const std::string section = RecordTable::SectionOf(bucket, record);
    const Selection own{.Buckets = {&bucket}, .Section = section, .Owner = m_caller.Player},
        ahead{.Buckets = {&bucket}, .Section = section, .LeastRank = RecordTable::RankOf(bucket, record)};
    // Those ahead include equal ranks. If a group keeps 100, then 100 records as good or better
    // leave no place, while 99 do. A player who has a record in the group already is never
    // answered here.
    if (m_table.Count(ahead) < bucket.GroupKeeps || m_table.Count(own) > 0) return std::nullopt;
    // No row exists, so the id and the times that the game expects are made up on the spot.
    record.Id = NewId(m_caller.Now);
    record.Created = record.Modified = m_caller.Time();
    return ToldAsNew(record, Told(bucket, record, keys, m_caller));
}

void RecordChanges::Fill(const Bucket& bucket, Record& record, const engine::Json& keys) const {
    if (bucket.May == Others::ReadOnlyHere) throw Refusal(Reason::Forbidden, "only the back end writes here");
    // An owner that can't be read becomes empty instead of falling back to the caller, so that
    // Create treats the record as a stranger's.
    record.Owner = m_caller.Player;
    if (const auto owner = engine::GetMember<std::string>(keys, "_owner"); !owner.empty())
        record.Owner = ReadPlayerId(owner).value_or("");
    if (bucket.May == Others::LeaveMessage) record.Keys["_writer"] = m_caller.Player;
    // What the game sends for this key is skipped in Apply unless the owner may set it, so a new
    // record starts at 0.
    if (!bucket.Raised.empty()) record.Keys[std::string(bucket.Raised)] = 0;
    // The week comes from the caller's clock here, because Apply passes over a week that the game
    // sends.
    for (const Key& key : bucket.Keys)
        if (key.Type == KeyType::Week) record.Keys[std::string(key.Name)] = m_caller.Now.WeekOfYear();
    Apply(bucket, record, keys);
    // Sections and ranks are worked out from the record right after this, so their keys must be
    // there by now.
    CheckWhole(bucket, record);
}

// Either of their two records stands for a friendship.
engine::Json RecordChanges::MakeFriends(const Bucket& bucket, const engine::Json& keys) {
    const auto player = [&](const char* key) {
        return ReadPlayerId(engine::GetMember<std::string>(keys, key, m_caller.Player)).value_or("");
    };
    // A side that is not named is the caller. One of the two has to be him, and the other one is
    // handed to Friends, whichever way round the game put them.
    const std::string owner = player("_owner"), named = player("Value5");
    if (owner != m_caller.Player && named != m_caller.Player)
        throw Refusal(Reason::Forbidden, "a friendship of other players");
    const Record record = Friends(m_connection, m_caller).Make(owner == m_caller.Player ? named : owner);
    return ToldAsNew(record, record.ToJson(bucket, m_caller));
}

engine::Json RecordChanges::Change(const std::string& name, const std::string& id, const engine::Json& keys) {
    Found found = Find(name, id);
    // The first Find only tells whose records and which group to lock; what it read may be out of
    // date by the time the locks are held.
    Hold(*found.Kind, found.Stored);
    found = Find(name, id);  // as it is now that nobody else changes it
    const Bucket& bucket = *found.Kind;
    Record& record = found.Stored;
    if (bucket.May == Others::ReadOnlyHere) throw Refusal(Reason::Forbidden, "only the back end writes here");
    if (bucket.One == Single::ForEver || bucket.May == Others::LeaveMessage)
        throw Refusal(Reason::Forbidden, "this record stays as it is");
    // Kept from before the changes, to see below whether they would move the record. Hold has
    // locked this group and no other.
    const std::string section = RecordTable::SectionOf(bucket, record);
    if (record.Owner == m_caller.Player) {
        const Record before = record;
        Apply(bucket, record, keys);
        KeepBest(bucket, record, before);
        // Apply has skipped the raised key in this case, so an owner who sends it raises it by one
        // like anybody else.
        if (!bucket.OwnerSets) Raise(bucket, record, keys);
    } else if (bucket.May == Others::Raise) {
        // Of all that a stranger sends, only the raised key has an effect.
        Raise(bucket, record, keys);
    } else if (bucket.May == Others::TakePlace) {
        // The other player's row stays. What the game left out is the same in both, but for who it is.
        record.Id.clear();
        record.Owner = m_caller.Player;
        record.Keys["UserId"] = m_caller.Player;
        Apply(bucket, record, keys);
        record.Keys.erase("NumberId");
        // The caller may have a row in this group already. Then that row is replaced, and its rank
        // stays if it is the better one.
        TakeSinglePlace(bucket, record);
    } else {
        throw Refusal(Reason::Forbidden, "the record of another player");
    }
    if (RecordTable::SectionOf(bucket, record) != section)
        throw Refusal(Reason::Malformed, "a record stays in its group");
    Store(bucket, record);
    return Told(bucket, record, keys, m_caller);
}

void RecordChanges::Delete(const std::string& name, const std::string& id) {
    Inbox inbox(m_connection, m_caller);
    // A message that was taken has no row any more, and Find would throw. A device that repeats
    // its request is told that all went well.
    if (IsId(id) && inbox.HasTaken(id)) return;
    const Found found = Find(name, id);
    // Being the owner is not enough: some kinds are written by the back end alone, and others stay
    // for ever.
    const bool isOwn = found.Stored.Owner == m_caller.Player && found.Kind->May != Others::ReadOnlyHere &&
                       found.Kind->One != Single::ForEver;
    const bool isFull = found.Kind->May == Others::RemoveFull && Friends::IsFull(m_table, found.Stored.Owner);
    if (!isOwn && !isFull) throw Refusal(Reason::Forbidden, "the record of another player");
    // A friendship has two records, so it is removed by their section and not by this one id.
    if (found.Kind->May == Others::BeFriends)
        return Friends(m_connection, m_caller).Remove(RecordTable::SectionOf(*found.Kind, found.Stored));
    if (found.Kind->HasPictures) {
        m_connection.Hold(m_caller.Player);  // none may come while the record goes
        Bodies(m_connection).Remove(id);
    }
    // Of two devices that read the same message, one gets what it brings.
    if (!m_table.Delete(id)) throw Refusal(Reason::Missing, "no such record");
    // Only the request that really removed the row comes this far, so a message is noted and a
    // comment is subtracted just once.
    if (found.Kind->May == Others::LeaveMessage) inbox.NoteTaken(id);
    if (found.Kind->Name == "StageComment") CommentCounts(m_connection, m_caller).Add(StageOfComment(found.Stored), -1);
}

void RecordChanges::CheckPicture(const std::string& name, const std::string& id) {
    const Found found = Find(name, id);
    if (found.Stored.Owner != m_caller.Player) throw Refusal(Reason::Forbidden, "the record of another player");
    if (!found.Kind->HasPictures) throw Refusal(Reason::Forbidden, "no bucket for pictures");
}

RecordChanges::Found RecordChanges::Find(const std::string& name, const std::string& id) {
    std::string day;
    const std::vector<const Bucket*> kinds = FindBuckets(name, day);
    // The id alone is not enough: the row must be of one of the name's kinds and of the day in the
    // name. Each mismatch gives the same refusal, which doesn't tell the game that the record
    // exists elsewhere.
    if (IsId(id))
        if (auto found = m_table.Find(kinds, id); found && found->second.Day == day)
            return {found->first, std::move(found->second)};
    throw Refusal(Reason::Missing, "no such record");
}

// Keys that the game leaves out keep their values, so this serves new records and changes alike.
// Keys that are not the game's to write are passed over in silence, as games send them back, while
// unknown ones are refused.
void RecordChanges::Apply(const Bucket& bucket, Record& record, const engine::Json& keys) const {
    for (const auto& [name, value] : keys.items()) {
        if (IsFixed(name)) continue;
        if (name == "DataType") {
            record.Keys[name] = bucket.DataType;
            continue;
        }
        if (name == bucket.Raised && !bucket.OwnerSets) continue;
        const Key* key = FindKey(bucket.Keys, name);
        if (key != nullptr && (key->Type == KeyType::Private || key->Type == KeyType::Week)) continue;
        if (key == nullptr) throw Refusal(Reason::Malformed, "no key of this bucket: " + name.substr(0, 40));
        // A null removes the key, which is why Store must check again that the record is whole. A
        // value equal to the stored one is not checked anew.
        if (value.is_null())
            record.Keys.erase(name);
        else if (record.Keys.value(name, engine::Json()) != value)
            record.Keys[name] = CheckValue(*key, value, m_caller);
    }
}

// Only messages may be made for somebody else, and only for a player who exists.
void RecordChanges::CheckStranger(const Bucket& bucket, const Record& record, const engine::Json& keys) {
    if (bucket.May != Others::LeaveMessage) throw Refusal(Reason::Forbidden, "the record of another player");
    const bool exists = m_connection.Number("SELECT 1 FROM users WHERE id = $1", {record.Owner}) == 1;
    if (!exists) throw Refusal(Reason::Missing, "no such player");
    Inbox(m_connection, m_caller).CheckSent(record, engine::GetMember<std::string>(keys, "Answers"));
}

void RecordChanges::CheckWhole(const Bucket& bucket, const Record& record) {
    for (const Key& key : bucket.Keys) {
        // Groups and rank are needed in every bucket, because the section and the order come from
        // them. The other keys are needed only where the bucket asks for whole records.
        const bool isGroup = std::ranges::find(bucket.Groups, key.Name) != bucket.Groups.end();
        if ((bucket.IsWhole || isGroup || key.Name == bucket.Rank) && !record.Keys.contains(std::string(key.Name)))
            throw Refusal(Reason::Malformed, "a record without " + std::string(key.Name));
    }
    if (bucket.Level.empty()) return;
    const int64_t level = record.Keys.value(std::string(bucket.Level), int64_t{0});
    // The rank holds the level and the points in one number. At level 3, a rank of 3 * LevelPoints
    // + 50 means 50 points; a level that doesn't match its rank gives points below 0 or above the
    // most allowed.
    const int64_t points = RecordTable::RankOf(bucket, record) - level * LevelPoints;
    if (points < 0 || points > bucket.MostPoints) throw Refusal(Reason::Malformed, "no such result");
}

void RecordChanges::CheckSpace(const std::string& name) {
    std::string day;
    const Selection all{.Buckets = FindBuckets(name, day), .Owner = m_caller.Player, .Limit = MostOfPlayer};
    // The new record is not stored yet, so with 999 the thousandth still gets in. The player is
    // locked by then, which keeps two of his devices from both taking the last place.
    if (m_table.Count(all) >= MostOfPlayer) throw Refusal(Reason::Taken, "too many records");
}

void RecordChanges::Hold(const Bucket& bucket, const Record& record) {
    // The set drops the second name where both are the same, and sorts them. Two players who write
    // to each other thus lock in the same order and can't block each other for good. The group's
    // lock always comes after the players'.
    for (const std::string& id : std::set{record.Owner, m_caller.Player}) m_connection.Hold(id);
    if (bucket.May == Others::TakePlace)
        m_connection.Hold(bucket.StoredName() + " " + RecordTable::SectionOf(bucket, record));
}

void RecordChanges::TakeSinglePlace(const Bucket& bucket, Record& record) {
    if (bucket.One == Single::No) return;
    // The place is the owner's within the section, or that of the exact rank where the bucket
    // keeps one record for each rank.
    Selection place{.Buckets = {&bucket}, .Section = RecordTable::SectionOf(bucket, record), .Limit = 1};
    if (bucket.One != Single::OfRank)
        place.Owner = record.Owner;
    else
        place.LeastRank = place.MostRank = RecordTable::RankOf(bucket, record);
    for (const Record& old : m_table.Select(place)) {
        // With the old id, Store replaces the row instead of adding a second one.
        record.Id = old.Id;
        record.Created = old.Created;
        // Where others can raise a key, the old record wins as a whole, so that sending it again
        // doesn't set what they raised back to 0.
        if (!bucket.Raised.empty()) record.Keys = old.Keys;
        KeepBest(bucket, record, old);
        // The same record sent twice is answered like the first time; a different one is refused.
        if (bucket.One == Single::ForEver && !IsSame(bucket, record, old))
            throw Refusal(Reason::Taken, "there is one already");
    }
}

void RecordChanges::KeepBest(const Bucket& bucket, Record& record, const Record& before) {
    const bool hasBest = bucket.One == Single::OfPlayer && !bucket.Rank.empty();
    if (!hasBest || RecordTable::RankOf(bucket, record) >= RecordTable::RankOf(bucket, before)) return;
    // With 900 stored and 700 sent, 900 stays. The level goes with it, since CheckWhole would
    // refuse a rank beside the level of another result. The other keys that were sent are kept.
    for (const std::string_view key : {bucket.Rank, bucket.Level})
        if (const std::string name(key); before.Keys.contains(name)) record.Keys[name] = before.Keys[name];
}

void RecordChanges::Raise(const Bucket& bucket, Record& record, const engine::Json& keys) {
    const std::string raised(bucket.Raised);
    if (raised.empty() || !keys.contains(raised)) return;
    // The raised key must be among the bucket's keys, as the pointer is used unchecked.
    const int64_t now = record.Keys.value(raised, int64_t{0}), most = FindKey(bucket.Keys, raised)->Most;
    const bool isHidden = now < 0;  // by the operator
    // The number that the game sends doesn't count: with 41 stored, sending 60 gives 42. A hidden
    // record is not even noted, and its negative number stays.
    if (!isHidden && Likes(m_table, m_caller).Note(bucket, record)) record.Keys[raised] = std::min(now + 1, most);
}

void RecordChanges::Store(const Bucket& bucket, Record& record) {
    CheckWhole(bucket, record);
    // The size is that of the keys as printed JSON, measured after all merging, so small changes
    // can't add up to a record that is too large.
    if (engine::PrintJson(record.Keys).size() > bucket.Largest) throw Refusal(Reason::TooLarge, "a record too large");
    m_table.Store(bucket, record, m_caller);
}

}  // namespace server

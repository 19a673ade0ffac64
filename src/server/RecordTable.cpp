/*
 * Keeps the records of all buckets in one table and reads them back. Where turns a Selection into
 * the conditions, order and limits that Select, Count and Prune share, and ReadRecord makes a
 * Record of a row. The column place holds the rank with its sign changed, so that ascending order
 * gives the highest first: Store writes it so, and Where turns the bounds of a selection the same
 * way. Store works out section and place anew at each write, and prunes afterwards.
 */
#include "server/RecordTable.h"

#include <algorithm>

#include "server/Ids.h"

namespace server {

namespace {

// ReadRecord takes these columns by position, so their order must change in both places.
const std::string Columns = "SELECT bucket, id, owner, created, modified, data, section FROM records";
constexpr int64_t MillisecondsPerDay = 86'400'000;

// The part of a statement that finds the records. All names come from the table of buckets.
std::string Where(const Selection& selection, Parameters& parameters) {
    std::string sql = " WHERE bucket IN (";
    for (const Bucket* bucket : selection.Buckets)
        sql += (bucket == selection.Buckets.front() ? "'" : ", '") + bucket->StoredName() + "'";
    sql += ")";
    // The value is added first, so the count of parameters is its number: with a section and an
    // owner they become $1 and $2, the limit $3 and the offset $4.
    const auto add = [&](const char* condition, const Parameter& parameter) {
        parameters.push_back(parameter);
        sql += " AND " + std::string(condition) + " $" + std::to_string(parameters.size());
    };
    if (selection.Section) add("section =", *selection.Section);
    if (selection.Owner) add("owner =", *selection.Owner);
    // A rank of at least 100 is a place of at most -100. The default adds no condition, which also
    // keeps the lowest int64_t from being negated, as that would overflow.
    if (selection.LeastRank != Selection().LeastRank) add("place <=", -selection.LeastRank);
    if (selection.MostRank != Selection().MostRank) add("place >=", -selection.MostRank);
    sql += selection.LowestFirst ? " ORDER BY place DESC, id DESC" : " ORDER BY place, id";
    parameters.push_back(selection.Limit);
    sql += " LIMIT $" + std::to_string(parameters.size());
    parameters.push_back(selection.Offset);
    return sql + " OFFSET $" + std::to_string(parameters.size());
}

Record ReadRecord(const Bucket& bucket, const Row& row) {
    const std::string keys = row.Text(5);
    Record record{row.Text(1), row.Text(2), row.Int(3), row.Int(4), engine::ParseJson(keys)};
    record.Bytes = keys.size();
    if (bucket.IsDaily) record.Day = row.Text(6);
    return record;
}

}  // namespace

engine::Json Record::ToJson(const Bucket& bucket, const Caller& caller) const {
    engine::Json json{{"_id", Id},
                      {"_owner", PlayerIdFor(caller.Speaks, Owner)},
                      {"_created", Created},
                      {"_modified", Modified},
                      {"_version", "1"}};
    for (const auto& [name, value] : Keys.items()) {
        const Key* key = FindKey(bucket.Keys, name);
        if (key != nullptr && key->Type == KeyType::Hidden) continue;
        json[name] = key == nullptr ? value : Shown(*key, value, caller);
    }
    return json;
}

// Of a private value, anybody but the owner learns only whether it is set: "abc" becomes "1",
// while an empty text stays empty.
engine::Json Record::Shown(const Key& key, const engine::Json& value, const Caller& caller) const {
    const bool isPlayer = key.Type == KeyType::Player || key.Type == KeyType::Writer;
    if (isPlayer) return PlayerIdFor(caller.Speaks, value.get<std::string>());
    if (key.Type == KeyType::Private && Owner != caller.Player) return value == "" ? "" : "1";
    return value;
}

std::optional<std::pair<const Bucket*, Record>> RecordTable::Find(const std::vector<const Bucket*>& buckets,
                                                                  const std::string& id) {
    std::optional<std::pair<const Bucket*, Record>> found;
    // Only the id is looked for and the bucket compared afterwards, so a record of another bucket
    // counts as not found. Answering false ends the reading after the first row.
    m_connection.Run(Columns + " WHERE id = $1", {id}, [&](const Row& row) {
        const auto kind = std::ranges::find(buckets, row.Text(0), &Bucket::StoredName);
        if (kind != buckets.end()) found = {*kind, ReadRecord(**kind, row)};
        return false;
    });
    return found;
}

void RecordTable::Select(const Selection& selection,
                         const std::function<bool(const Bucket& bucket, Record record)>& read) {
    Parameters parameters;
    const std::string where = Where(selection, parameters);
    m_connection.Run(Columns + where, parameters, [&](const Row& row) {
        // Always found, as the statement lets through only the stored names of these buckets.
        const Bucket& bucket = **std::ranges::find(selection.Buckets, row.Text(0), &Bucket::StoredName);
        return read(bucket, ReadRecord(bucket, row));
    });
}

std::vector<Record> RecordTable::Select(const Selection& selection) {
    std::vector<Record> records;
    Select(selection, [&](const Bucket&, Record record) {
        records.push_back(std::move(record));
        return true;
    });
    return records;
}

int64_t RecordTable::Count(const Selection& selection) {
    Parameters parameters;
    const std::string where = Where(selection, parameters);
    // The inner statement keeps limit and offset, so the count stops at the selection's limit,
    // 1000 by default.
    return m_connection.Number("SELECT COUNT(*) FROM (SELECT 1 FROM records" + where + ") AS found", parameters);
}

void RecordTable::Store(const Bucket& bucket, Record& record, const Caller& caller) {
    record.Modified = caller.Time();
    const bool isNew = record.Id.empty();
    if (isNew) {
        record.Id = NewId(caller.Now);
        record.Created = record.Modified;
    }
    const std::string section = SectionOf(bucket, record), data = engine::PrintJson(record.Keys);
    // Must come after Created is set, since RankOf falls back on it for a bucket without a rank.
    const int64_t place = -RankOf(bucket, record);
    if (isNew) {
        // Counted from the creation and left alone by updates: with 7 days it is 604,800,000 ms
        // after the record was made, however often that changes.
        const Parameter expires =
            bucket.Days == 0 ? Parameter(nullptr) : Parameter(record.Created + bucket.Days * MillisecondsPerDay);
        m_connection.Run(
            "INSERT INTO records (id, bucket, section, place, owner, created, modified, expires, data) VALUES "
            "($1, $2, $3, $4, $5, $6, $7, $8, $9)",
            {record.Id, bucket.StoredName(), section, place, record.Owner, record.Created, record.Modified, expires,
             data});
    } else {
        m_connection.Run("UPDATE records SET section = $2, place = $3, modified = $4, data = $5 WHERE id = $1",
                         {record.Id, section, place, record.Modified, data});
    }
    // Pruned after the write, so the record just stored competes with the others and may itself be
    // deleted.
    if (bucket.GroupKeeps > 0) Prune(bucket, {.Buckets = {&bucket}, .Section = section}, bucket.GroupKeeps);
    if (bucket.OwnerKeeps > 0) Prune(bucket, {.Buckets = {&bucket}, .Owner = record.Owner}, bucket.OwnerKeeps);
}

void RecordTable::Prune(const Bucket& bucket, const Selection& selection, int keeps) {
    Selection tooMany = selection;
    // The selection runs from the highest down, so skipping those that may stay leaves the
    // surplus: with 100 kept and 103 stored, the last 3 go. The default limit holds one call to
    // 1000 deletions.
    tooMany.Offset = keeps;
    Parameters parameters;
    const std::string where = Where(tooMany, parameters);
    m_connection.Run("DELETE FROM records WHERE id IN (SELECT id FROM records" + where + ")", parameters);
}

bool RecordTable::Delete(const std::string& id) {
    return m_connection.Run("DELETE FROM records WHERE id = $1", {id}) > 0;
}

void RecordTable::DeleteOf(const Bucket& bucket, const std::string& owner, const std::string& section) {
    m_connection.Run("DELETE FROM records WHERE owner = $1 AND bucket = $2 AND section = $3",
                     {owner, bucket.StoredName(), section});
}

std::string RecordTable::SectionOf(const Bucket& bucket, const Record& record) {
    std::string section = record.Day;
    // A group that is no key of the bucket stands for the owner. Day "D", such a group and a key
    // with the text "5" give "D", the owner and "5", with spaces between.
    for (const std::string_view group : bucket.Groups) {
        const Key* key = FindKey(bucket.Keys, group);
        if (!section.empty()) section += ' ';
        section +=
            key == nullptr ? record.Owner : PlainText(*key, record.Keys.value(std::string(group), engine::Json()));
    }
    return section;
}

int64_t RecordTable::RankOf(const Bucket& bucket, const Record& record) {
    // Without a rank key the newest stands highest. A record that lacks its rank key counts as 0.
    return bucket.Rank.empty() ? record.Created : record.Keys.value(std::string(bucket.Rank), int64_t{0});
}

}  // namespace server

/*
 * Turns a game's JSON query into a Selection for RecordTable and answers it as JSON. The
 * constructor does all the reading: the clauses become one flat list of conditions, then Plan
 * moves those that an index can answer out of the list and into the selection. What stays in the
 * list is checked by Fits against each record that the table hands over. So there are two ways to
 * page and to count: the table does it where the list is empty, and otherwise it is done here,
 * over a limited number of rows.
 */
#include "server/Query.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "server/Request.h"

namespace server {

namespace {

// MostRead limits both the rows read for a query with leftover conditions and the offset that a
// page key may name.
constexpr int64_t MostAnswered = 1000, MostRead = 10'000;
constexpr size_t MostConditions = 10, MostBytes = 4 << 20;

[[noreturn]] void Refuse(const std::string& words) {
    throw Refusal(Refusal::Reason::Malformed, words);
}

const engine::Json& Member(const engine::Json& object, const char* name) {
    const engine::Json* member = engine::FindMember(object, name);
    if (member == nullptr) Refuse(std::string("a query without ") + name);
    return *member;
}

// Greater ones than any rank are as good as the greatest, and can be calculated with.
int64_t WholeNumber(const engine::Json& value) {
    constexpr int64_t Greatest = 100'000'000'000;
    if (!value.is_number_integer()) Refuse("a range without whole numbers");
    return std::clamp(value.get<int64_t>(), -Greatest, Greatest);
}

// The whole number at a bound that may not be reached itself.
int64_t Bound(const engine::Json& clause, const char* limit, const char* included, int step) {
    // A limit counts as included unless the game says otherwise. A lower limit of 5 that is not
    // included gives 6, an upper one gives 4.
    const bool reached = engine::GetMember<bool>(clause, included, true);
    return WholeNumber(Member(clause, limit)) + (reached ? 0 : step);
}

}  // namespace

// Only a reference to the caller is kept, so he must outlive the query. The clauses have to be
// read before Plan, which takes conditions out of the list, and the buckets must be known before
// ReadOrder compares their ranks.
Query::Query(const std::string& bucket, const engine::Json& document, const Caller& caller) : m_caller(caller) {
    std::string day;
    m_selection.Buckets = FindBuckets(bucket, day);
    const engine::Json& query = Member(document, "bucketQuery");
    Read(Member(query, "clause"));
    ReadOrder(query);
    ReadPage(document);
    m_counts = query.contains("aggregations");
    Plan(day);
}

void Query::Read(const engine::Json& clause) {
    if (m_conditions.size() > MostConditions) Refuse("too many conditions");
    const std::string type = engine::GetMember<std::string>(clause, "type");
    if (type == "and") {
        // Nested "and" clauses end up in the same flat list, as all the conditions must hold
        // anyway.
        for (const engine::Json& part : Member(clause, "clauses")) Read(part);
    } else if (type == "eq") {
        m_conditions.push_back({engine::JsonText(Member(clause, "field")), Member(clause, "value"), {}, {}});
    } else if (type == "range") {
        ReadRange(clause);
    } else if (type != "all") {
        Refuse("a clause of an unknown type");
    }
}

void Query::ReadRange(const engine::Json& clause) {
    // A range with neither limit is still a condition: in Fits it asks for a whole number under
    // that key.
    Condition range{engine::JsonText(Member(clause, "field")), {}, {}, {}};
    if (clause.contains("lowerLimit")) range.Least = Bound(clause, "lowerLimit", "lowerIncluded", 1);
    if (clause.contains("upperLimit")) range.Most = Bound(clause, "upperLimit", "upperIncluded", -1);
    m_conditions.push_back(std::move(range));
}

void Query::ReadOrder(const engine::Json& query) {
    if (!query.contains("orderBy")) return;
    const std::string order = engine::JsonText(query["orderBy"]);
    const auto isOrdered = [&](const Bucket* bucket) {
        return order == (bucket->Rank.empty() ? std::string_view("_created") : bucket->Rank);
    };
    // Records come in the order of their rank, or of their creation where the bucket has none.
    // Nothing is sorted here, so any other order is refused.
    if (!std::ranges::all_of(m_selection.Buckets, isOrdered)) Refuse("no index has this order");
    m_selection.LowestFirst = !engine::GetMember<bool>(query, "descending", false);
}

// The page key is the size of a page, "/", and how many records lie before it.
void Query::ReadPage(const engine::Json& document) {
    // The page's size comes from this member alone, held between 1 and 1000; the size inside the
    // page key is not read back.
    const auto limit = engine::GetMember<int64_t>(document, "bestEffortLimit", MostAnswered);
    m_selection.Limit = std::clamp(limit, int64_t{1}, MostAnswered);
    const std::string page = engine::GetMember<std::string>(document, "paginationKey");
    if (page.empty()) return;
    // "50/100" gives the offset 100. Without a "/", find answers npos, npos + 1 is 0, and the
    // whole text is read as the offset.
    const auto offset = engine::ParseNumber<int64_t>(std::string_view(page).substr(page.find('/') + 1));
    if (!offset || *offset < 0 || *offset > MostRead) Refuse("no such page");
    m_selection.Offset = *offset;
}

void Query::Plan(const std::string& day) {
    // An id that can't be read must not leave the owner unset, since PlanKinds would then put the
    // caller in his place.
    if (const std::optional<std::string> owner = TakeEqual("_owner"))
        m_selection.Owner = ReadPlayerId(*owner).value_or("nobody");
    PlanKinds();
    if (m_selection.Buckets.empty()) return;
    PlanSection(day);
    PlanRank();
}

// Leaves the kinds of record that are asked for and that the player may read.
void Query::PlanKinds() {
    // The types are compared as texts. Taking the condition out of the list keeps Fits from asking
    // for it again.
    const std::optional<std::string> type = TakeEqual("DataType");
    if (type)
        std::erase_if(m_selection.Buckets,
                      [&](const Bucket* bucket) { return std::to_string(bucket->DataType) != *type; });
    const auto isPrivate = [](const Bucket* bucket) { return bucket->IsPrivate(); };
    const auto isKind = [](const Bucket* bucket) { return bucket->DataType != 0; };
    // Who names nobody means himself, where records are about their owners.
    if (!m_selection.Owner &&
        (std::ranges::any_of(m_selection.Buckets, isKind) || std::ranges::any_of(m_selection.Buckets, isPrivate)))
        m_selection.Owner = m_caller.Player;
    // Where the owner is still unset, no private kind is among the buckets, or the caller would
    // have been filled in above. So private records are only ever selected for their own player.
    if (m_selection.Owner && *m_selection.Owner != m_caller.Player) std::erase_if(m_selection.Buckets, isPrivate);
}

// The first bucket stands for all that are left. A section can be named only if each group has an
// equal condition; otherwise the owner must narrow the search, and the conditions on groups stay
// for Fits.
void Query::PlanSection(const std::string& day) {
    const Bucket& bucket = *m_selection.Buckets.front();
    const auto isAsked = [&](std::string_view group) {
        return std::ranges::any_of(m_conditions, [&](const Condition& c) { return c.Field == group && c.Equal; });
    };
    if (bucket.DataType != 0 || !std::ranges::all_of(bucket.Groups, isAsked)) {
        if (!m_selection.Owner) Refuse("no index answers this query");
        return;
    }
    // A record with just the day and the group keys gives the same section as the stored ones
    // have. TakeEqual surely finds each group here, as isAsked has just seen it.
    Record example;
    example.Day = day;
    for (const std::string_view group : bucket.Groups) example.Keys[std::string(group)] = *TakeEqual(group);
    m_selection.Section = RecordTable::SectionOf(bucket, example);
}

void Query::PlanRank() {
    const Bucket& bucket = *m_selection.Buckets.front();
    // Each condition can only narrow the ranks: at least 10 and at least 20 together give 20. A
    // missing bound changes nothing.
    const auto bound = [&](std::optional<int64_t> least, std::optional<int64_t> most) {
        m_selection.LeastRank = std::max(m_selection.LeastRank, least.value_or(m_selection.LeastRank));
        m_selection.MostRank = std::min(m_selection.MostRank, most.value_or(m_selection.MostRank));
    };
    std::erase_if(m_conditions, [&](const Condition& condition) {
        std::optional<int64_t> least = condition.Least, most = condition.Most;
        // An equal condition on something other than a whole number can't become a rank, so it
        // stays for Fits.
        if (condition.Equal && !condition.Equal->is_number_integer()) return false;
        if (condition.Equal) least = most = WholeNumber(*condition.Equal);
        if (condition.Field == bucket.Rank)
            bound(least, most);
        else if (condition.Field == bucket.Level)
            bound(least ? std::optional(*least * LevelPoints + 1) : least,
                  most ? std::optional((*most + 1) * LevelPoints) : most);
        else
            return false;
        return true;
    });
}

std::optional<std::string> Query::TakeEqual(std::string_view field) {
    const auto found =
        std::ranges::find_if(m_conditions, [&](const Condition& c) { return c.Field == field && c.Equal; });
    if (found == m_conditions.end()) return std::nullopt;
    // The text must be copied before the erase, which destroys the condition that found points to.
    std::string text = engine::JsonText(*found->Equal);
    m_conditions.erase(found);
    return text;
}

bool Query::Fits(const Bucket& bucket, const Record& record) const {
    return std::ranges::all_of(m_conditions, [&](const Condition& condition) {
        const Key* key = FindKey(bucket.Keys, condition.Field);
        const engine::Json* stored = engine::FindMember(record.Keys, condition.Field);
        // A record without the key never fits, not even where the query asks for null.
        if (key == nullptr || stored == nullptr) return false;
        // What is compared is the value as this caller would be shown it, not the stored one.
        const engine::Json value = record.Shown(*key, *stored, m_caller);
        if (condition.Equal) return PlainText(*key, value) == PlainText(*key, *condition.Equal);
        if (!value.is_number_integer()) return false;
        const int64_t number = value.get<int64_t>();
        // A bound that is missing is replaced by the number itself, so that side always holds.
        return number >= condition.Least.value_or(number) && number <= condition.Most.value_or(number);
    });
}

engine::Json Query::Run(Connection& connection) const {
    if (m_counts) return {{"aggregations", {{"count_field", Count(connection)}}}};
    engine::Json answer{{"results", engine::Json::array()}};
    engine::Json& results = answer["results"];
    const bool isFiltered = !m_conditions.empty();
    // Without conditions the table skips the offset itself, so counting starts there. With
    // conditions Select starts at the first row, and the records that fit are counted from 0.
    int64_t before = isFiltered ? 0 : m_selection.Offset;  // of those that fit, how many lie before the next one
    size_t bytes = 0;
    // One record more than the page holds is asked for, as its arrival is what shows that there is
    // a next page.
    Select(connection, isFiltered ? MostRead : m_selection.Limit + 1, [&](const Bucket& bucket, const Record& record) {
        bytes += before < m_selection.Offset ? 0 : record.Bytes;
        // The bytes include the record at hand. A first record that is too large alone is still
        // answered, or its page would stay empty and the next key would never move on.
        const bool isFull =
            static_cast<int64_t>(results.size()) == m_selection.Limit || (bytes > MostBytes && !results.empty());
        // With a limit of 50 and an offset of 100, the 51st record finds before at 150, and the
        // key is "50/150". A full page must not raise the count, since this record opens the next
        // one.
        if (isFull) answer["nextPaginationKey"] = std::to_string(m_selection.Limit) + "/" + std::to_string(before);
        if (!isFull && before++ >= m_selection.Offset) results.push_back(record.ToJson(bucket, m_caller));
        return !isFull;
    });
    return answer;
}

int64_t Query::Count(Connection& connection) const {
    if (m_selection.Buckets.empty()) return 0;
    if (m_conditions.empty()) return RecordTable(connection).Count(m_selection);
    int64_t count = 0;
    // The limit is on rows read, not on those that fit, so the number covers at most the first
    // 10,000 rows of the selection.
    Select(connection, MostRead, [&](const Bucket&, const Record&) {
        ++count;
        return true;
    });
    return count;
}

void Query::Select(Connection& connection, int64_t limit,
                   const std::function<bool(const Bucket& bucket, const Record& record)>& read) const {
    if (m_selection.Buckets.empty()) return;  // nothing that the player may see
    Selection selection = m_selection;
    selection.Limit = limit;
    // The offset counts records that fit, and the table can't tell which do; skipping rows there
    // would lose some.
    if (!m_conditions.empty()) selection.Offset = 0;
    RecordTable(connection).Select(selection, [&](const Bucket& bucket, const Record& record) {
        return !Fits(bucket, record) || read(bucket, record);
    });
}

}  // namespace server

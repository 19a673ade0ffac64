/*
 * Books a player's result in the daily challenge and ranks him among the results of his room and
 * day. Room and day make up the section in which results are stored, so Book, Ranking and
 * RemoveToday reach the same records through Of. DayToRank decides which day counts, from the
 * player's account record; Book writes the day back there, which keeps later calls on it while the
 * result is open. A stored score has the level in front of the points, while the account record
 * gets the points alone.
 */
#include "server/ChallengeResults.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "server/Accounts.h"
#include "server/ChallengeRooms.h"
#include "server/Request.h"

namespace server {

namespace {

using Reason = Refusal::Reason;

constexpr int LastLevel = 5;
// A ranking shows so many players; who is further back sees the best ten and those around himself.
constexpr int64_t RanksShown = 20, BestRanksShown = 10, ShownAbove = 5;

const Bucket& ResultBucket() {
    return OneBucket("GameChallenge");
}

std::string IsoDay(engine::DateTime day) {
    return day.Date().ToIso() + "Z";
}

// Serves both as the pattern for a search and as the start of a new record. The day is thus
// spelled the same way in both, and a stored result falls into the section where it is looked for.
Record ResultOf(int64_t room, engine::DateTime day) {
    Record record;
    record.Keys = {{"RoomId", room}, {"ChallengeDay", IsoDay(day)}};
    return record;
}

// The day of a player's last result while its reward waits; else today. His own game writes it, so no later day counts.
engine::DateTime DayToRank(const engine::Json& player, const Caller& caller) {
    if (!ChallengeResults::HasOpenResult(player)) return caller.Now;
    std::string day = engine::GetMember<std::string>(player, "ChallengeDay");
    std::ranges::replace(day, '_', '-');
    // An account's "2024_05_03" has become "2024-05-03" by now. What still can't be read as a date
    // counts as today.
    try {
        return std::min(engine::DateTime::Parse(day), caller.Now);
    } catch (const engine::Error&) {
        return caller.Now;
    }
}

}  // namespace

int64_t ChallengeResults::RoomOf(const engine::Json& player) {
    return engine::GetMember<int64_t>(player, "ChallengeRoomId");
}

bool ChallengeResults::HasOpenResult(const engine::Json& player) {
    // A missing level reads as -1, which is also what ChallengeRooms::Join writes to drop a
    // result. Level 0 is a real result of a player who won nothing.
    return engine::GetMember<int>(player, "ChallengeLevel", -1) >= 0 &&
           !engine::GetMember<std::string>(player, "ChallengeDay").empty();
}

bool ChallengeResults::IsOfToday(const engine::Json& player, const Caller& caller) {
    return engine::GetMember<std::string>(player, "ChallengeDay") == DayOf(caller.Now);
}

Selection ChallengeResults::Of(int64_t room, engine::DateTime day) {
    return {.Buckets = {&ResultBucket()}, .Section = RecordTable::SectionOf(ResultBucket(), ResultOf(room, day))};
}

engine::Json ChallengeResults::Book(int level, int64_t score) {
    const bool isLevel = level >= 0 && level <= LastLevel;
    // Level 3 with 4,500 points comes as 30,004,500, and for that level the score must lie above
    // 30,000,000 and not above 40,000,000. So no points at all are refused, even at level 0. The
    // level is checked first.
    if (!isLevel || score <= level * LevelPoints || score > (level + 1) * LevelPoints)
        throw Refusal(Reason::Malformed, "no result of a challenge");
    // Held before the account is loaded, so that it can't change between reading and storing. The
    // room comes second, as in ChallengeRooms::Join; with one order for both, neither waits for
    // the other in a circle.
    m_connection.Hold(m_caller.Player);
    engine::Json player = Accounts::Load(m_connection, m_caller.Player);
    const int64_t room = RoomOf(player);
    if (room == 0) throw Refusal(Reason::Taken, "the player has no room");
    m_connection.Hold("room " + std::to_string(room));

    const engine::DateTime day = DayToRank(player, m_caller);
    Selection own = Of(room, day);
    own.Owner = m_caller.Player;
    const std::vector<Record> before = m_table.Select(own);
    Record result = before.empty() ? ResultOf(room, day) : before.front();
    // A score that is equal or lower leaves the stored record alone. A better one goes into the
    // record that was found, and the room's best players are worked out again.
    if (before.empty() || RecordTable::RankOf(ResultBucket(), result) < score) {
        const std::string head = engine::GetMember<std::string>(player, "HeadUrl");
        result.Owner = m_caller.Player;
        result.Keys.update({{"ChallengeLevel", level},
                            {"ChallengeScore", score},
                            {"ChallengeName", engine::GetMember<std::string>(player, "displayName")},
                            {"HeadImg", engine::ParseNumber<int>(head).value_or(1)},
                            {"HeadUrl", head},
                            {"UserId", m_caller.Player}});
        m_table.Store(ResultBucket(), result, m_caller);
        ChallengeRooms(m_connection, m_caller).Refresh(room);
    }
    // The answer follows the stored best, not what was sent: 30,004,500 at level 3 gives 4,500
    // points. The count grows with the first result in this room and day, not with an improved
    // one.
    const int64_t best = RecordTable::RankOf(ResultBucket(), result);
    const engine::Json changes{
        {"ChallengeDay", DayOf(day)},
        {"ChallengeLevel", result.Keys["ChallengeLevel"]},
        {"ChallengeScore", best - result.Keys["ChallengeLevel"].get<int64_t>() * LevelPoints},
        {"ChallengeCount", engine::GetMember<int>(player, "ChallengeCount") + (before.empty() ? 1 : 0)}};
    player.update(changes);
    Accounts::Store(m_connection, m_caller.Player, player);
    return changes;
}

void ChallengeResults::RemoveToday(int64_t room) {
    m_table.DeleteOf(ResultBucket(), m_caller.Player, *Of(room, m_caller.Now).Section);
}

engine::Json ChallengeResults::List(Selection selection, int64_t first, int64_t count) {
    // The selection is a copy, so Ranking can use its own again for the next part.
    selection.Offset = first;
    selection.Limit = count;
    engine::Json list = engine::Json::array();
    for (Record& record : m_table.Select(selection)) list.push_back(std::move(record.Keys));
    return list;
}

// 0 where the caller isn't among them.
int64_t ChallengeResults::RankIn(const Selection& all) {
    // Counts the better scores, then walks through the equal ones up to the caller's own record.
    // With four better and two equal ones before him he is 4 + 1 + 2 = 7th. Ties are thus settled
    // by the order that Select gives, which List follows, too.
    Selection own = all;
    own.Owner = m_caller.Player;
    for (const Record& record : m_table.Select(own)) {
        Selection better = all, equal = all;
        equal.LeastRank = equal.MostRank = RecordTable::RankOf(ResultBucket(), record);
        better.LeastRank = equal.LeastRank + 1;
        int64_t rank = m_table.Count(better) + 1;
        for (const Record& other : m_table.Select(equal)) {
            if (other.Id == record.Id) return rank;
            ++rank;
        }
    }
    return 0;
}

engine::Json ChallengeResults::Ranking() {
    const engine::Json player = Accounts::Load(m_connection, m_caller.Player);
    const Selection all = Of(RoomOf(player), DayToRank(player, m_caller));
    const int64_t rank = RankIn(all);
    // At rank 34 the first ten are followed by ten from offset 34 - 1 - 5 = 28, which are ranks 29
    // to 38. The lowest rank that gets a second part is 21, which starts at 16, so nobody appears
    // twice. Without a result the rank is 0, and the first twenty are shown.
    engine::Json list = List(all, 0, rank > RanksShown ? BestRanksShown : RanksShown);
    if (rank > RanksShown)
        for (engine::Json& entry : List(all, rank - 1 - ShownAbove, RanksShown - BestRanksShown))
            list.push_back(std::move(entry));
    for (engine::Json& entry : list) entry["UserId"] = PlayerIdFor(m_caller.Speaks, entry["UserId"]);
    return {{"rank", rank}, {"usercount", m_table.Count(all)}, {"list1", std::move(list)}};
}

}  // namespace server

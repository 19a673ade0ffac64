// What players reached in the daily challenge, by room and day.
#pragma once

#include "server/RecordTable.h"

namespace server {

// All inside a transaction.
class ChallengeResults {
public:
    ChallengeResults(Connection& connection, const Caller& caller)
        : m_table(connection), m_connection(connection), m_caller(caller) {}

    // Keeps the caller's best result of the day: of today, or of the one whose reward he hasn't taken yet. `level`
    // counts the levels he has won, which may be none; `score` is the points with that number in front. Answers what
    // changes in his record.
    engine::Json Book(int level, int64_t score);
    void RemoveToday(int64_t room);

    // The caller's rank among the players of his room, the best of them and those next to him. It is about the day
    // whose reward he hasn't taken yet; else about today.
    engine::Json Ranking();
    // A part of the results, as stored.
    engine::Json List(Selection selection, int64_t first, int64_t count);

    // The results of a room's day.
    static Selection Of(int64_t room, engine::DateTime day);
    // As a player's record has the day.
    static std::string DayOf(engine::DateTime now) { return now.Format("yyyy_MM_dd"); }
    // From a player's record; 0 where he has none.
    static int64_t RoomOf(const engine::Json& player);
    // Whether he has a result whose reward he hasn't taken yet.
    static bool HasOpenResult(const engine::Json& player);
    // Whether his last result is of today.
    static bool IsOfToday(const engine::Json& player, const Caller& caller);

private:
    int64_t RankIn(const Selection& all);

    RecordTable m_table;
    Connection& m_connection;
    const Caller& m_caller;
};

}  // namespace server

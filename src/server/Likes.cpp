/*
 * Keeps a record of each like, in one of two buckets, and turns down a second one. Count and Store
 * belong together, hence the transaction.
 */
#include "server/Likes.h"

namespace server {

namespace {

// In no table that players can name.
const Bucket Daily{.Name = "DailyLikes", .Keys = {{"Of"}, {"Day"}}, .Groups = {"Of", "Day"}, .Days = 2};
const Bucket Once{.Name = "Likes", .Keys = {{"Of"}}, .Groups = {"Of"}};

}  // namespace

bool Likes::Note(const Bucket& bucket, const Record& record) {
    if (bucket.Likes == Liked::Never) return false;
    const Bucket& likes = bucket.Likes == Liked::Daily ? Daily : Once;
    // The day is given for both buckets, but Once groups by "Of" alone, so there it doesn't open a
    // new section each day.
    Record like{.Owner = m_caller.Player, .Keys = {{"Of", record.Id}, {"Day", m_caller.Now.Date().ToIso()}}};
    const std::string section = RecordTable::SectionOf(likes, like);
    if (m_table.Count({.Buckets = {&likes}, .Section = section, .Owner = m_caller.Player}) > 0) return false;
    m_table.Store(likes, like, m_caller);
    return true;
}

}  // namespace server

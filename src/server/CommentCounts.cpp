/*
 * Keeps a stored number of comments for a stage in step with the comments themselves. A new count
 * record starts from a full count of the stage's comments, and later changes are added to it as
 * differences. When a player's comments go, they are subtracted stage by stage.
 */
#include "server/CommentCounts.h"

#include <limits>
#include <map>

namespace server {

namespace {

const Bucket& CountBucket() {
    return OneBucket("StageCommentCount");
}

const Bucket& CommentBucket() {
    return OneBucket("StageComment");
}

}  // namespace

void CommentCounts::Begin(Record& count) {
    const Record example{.Keys = {{"Level", count.Keys["Stage"]}}};
    count.Keys["Count"] = m_table.Count({.Buckets = {&CommentBucket()},
                                         .Section = RecordTable::SectionOf(CommentBucket(), example),
                                         .Limit = std::numeric_limits<int32_t>::max()});
}

void CommentCounts::Add(int64_t stage, int comments) {
    m_connection.Hold("");  // as whoever changes a record that is nobody's
    // Where the stage has no record the loop does nothing, and Begin counts what is there later.
    for (Record& count : m_table.Select({.Buckets = {&CountBucket()}, .LeastRank = stage, .MostRank = stage})) {
        count.Keys["Count"] = count.Keys["Count"].get<int64_t>() + comments;
        m_table.Store(CountBucket(), count, m_caller);
    }
}

void CommentCounts::RemoveOf(const std::string& player) {
    // Must run before the comments are deleted, since it reads them: three on stage 5 become
    // Add(5, -3).
    std::map<int64_t, int> comments;  // by their stages
    for (const Record& comment : m_table.Select({.Buckets = {&CommentBucket()}, .Owner = player}))
        ++comments[comment.Keys["Level"].get<int64_t>()];
    for (const auto& [stage, count] : comments) Add(stage, -count);
}

}  // namespace server

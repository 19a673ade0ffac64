/*
 * Loads and writes comments in three cloud buckets and keeps the results in memory. For a level,
 * GetStageComment fetches a page, Add merges it by id, and on the first page AddOwn fetches the
 * player's own comments, sorts the list and marks it as loaded. Callers get copies of the lists,
 * so later changes here don't reach them. The challenge's comments live apart in one list, which
 * each successful request replaces.
 */
#include "social/LevelComments.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "social/ChallengeResults.h"
#include "social/Player.h"

namespace {

constexpr int PageSize = 200;
constexpr const char *StageBucket = "StageComment", *CountBucket = "StageCommentCount",
                     *ChallengeBucket = "ChallengeComment";

// Fills in what both kinds of comment share, starting with no likes. Nothing is sent yet: the
// caller adds its own fields and then saves.
std::shared_ptr<CloudObject> NewComment(const char* bucket, const CloudGameUser& player, const std::string& text) {
    const auto comment = CloudBucket(bucket).CreateNewObj();
    comment->Set("DisplayName", player.DisplayName());
    comment->Set("HeadUrl", player.HeadUrl.Get());
    comment->Set("Comment", text);
    comment->Set("Sentiment", 0);
    comment->Set("CommentState", 0);
    return comment;
}

}  // namespace

// m_data is declared first in the struct and so is set first; the other members read from it,
// because `data` has been moved away by then. A comment that has no "_created" yet takes the
// server's present time.
CloudCommentData::CloudCommentData(std::shared_ptr<CloudObject> data)
    : m_data(std::move(data)),
      Id(m_data->Id()),
      DisplayName(m_data->Get<std::string>("DisplayName")),
      UserId(m_data->Owner()),
      Sentiment(m_data->Get<int>("Sentiment")),
      Comment(m_data->Get<std::string>("Comment")),
      HeadUrl(m_data->Get<std::string>("HeadUrl")),
      CommentState(m_data->Get<int>("CommentState")),
      Rank(m_data->Get<int>("Rank")),
      Score(m_data->Get<int>("Score")),
      CreateTime(m_data->Has("_created") ? m_data->CreateTime() : GlobalVars::ServerTime()),
      Level(m_data->Get<int>("Level")) {}

// Copies of a comment share one cloud object, so the number of this copy is what goes out. It
// needs m_data, which placeholders don't have.
void CloudCommentData::Save() const {
    m_data->Set("Sentiment", Sentiment);
    m_data->Save();
}

LevelComments::LevelComments() {
    Instance = this;
}
LevelComments::~LevelComments() {
    Instance = nullptr;
}

// The first request fetches the counts of all levels at once, so later ones for other levels are
// mostly answered from the map. A level without a record gets one with 0.
void LevelComments::GetStageCommentCount(int stage, const engine::Callback<void(int count)>& callback,
                                         const engine::Call& onError) {
    if (const auto known = m_stageCommentCounts.find(stage); known != m_stageCommentCounts.end())
        return callback(known->second->Get<int>("Count"));
    const auto take = [=, this](const CloudObjects& counts, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return onError();
        // The map must be empty before the loop. There, a failed try_emplace means a second record
        // for the same level, which is deleted from the back end; entries left from an earlier
        // answer would make good records look like such duplicates.
        m_stageCommentCounts.clear();
        for (const auto& count : counts)
            if (!m_stageCommentCounts.try_emplace(count->Get<int>("Stage"), count).second) count->Delete();
        if (const auto found = m_stageCommentCounts.find(stage); found != m_stageCommentCounts.end())
            return callback(found->second->Get<int>("Count"));
        const auto count = CloudBucket(CountBucket).CreateNewObj();
        count->Set("Stage", stage);
        count->Set("Count", 0);
        count->Save(Tied([=, this](CloudObject* saved, const CloudRequestState&) {
            if (saved == nullptr) return callback(-1);
            m_stageCommentCounts.try_emplace(stage, count);
            callback(0);
        }));
    };
    CloudBucket(CountBucket).Query(CloudQuery(), Tied(take));
}

// A level that isn't loaded yet asks for one page's worth; otherwise the whole list is handed
// over, also where more pages have made it longer than 200.
void LevelComments::GetAllStageComment(int stage, const Found& callback, const engine::Call& onError) {
    const Stage& known = m_stageCommentMap[stage];
    if (!known.IsLoaded) return GetStageComment(stage, PageSize, callback, onError);
    callback(List(known.Comments));
}

void LevelComments::GetStageComment(int stage, int count, const Found& callback, const engine::Call& onError) {
    const Stage& known = m_stageCommentMap[stage];
    if (known.IsLoaded && static_cast<int>(known.Comments.size()) >= count) return callback(FirstOf(stage, count));
    // Only full pages are counted, so this is the next page to ask for. With 250 comments, page 0
    // is full and makes it 1; page 1 brings 50 and leaves it at 1. A later request for more asks
    // for page 1 again, and Add skips the ones already known.
    const int page = known.Pages;
    // Comments with a Sentiment below 0 are left out here. The query in AddOwn has no such clause,
    // which is how the player still gets his own.
    CloudQuery query(
        CloudClause::And({CloudClause::Equals("Level", stage), CloudClause::GreaterThanOrEqual("Sentiment", 0)}));
    query.SortByDesc("Sentiment");
    query.SetLimit(PageSize);
    // The key is the limit and the offset: "200/0" for page 0, "200/200" for page 1.
    query.NextPaginationKey = std::to_string(PageSize) + "/" + std::to_string(page * PageSize);
    const auto take = [=, this](const CloudObjects& found, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return onError();
        Add(stage, found);
        Stage& loaded = m_stageCommentMap[stage];
        // Two requests for the same page may overlap. Both then set page + 1, so no page is
        // skipped, as would happen if each added one.
        if (found.size() == PageSize) loaded.Pages = std::max(loaded.Pages, page + 1);
        // Page 0 isn't handed over yet: AddOwn sorts the list, sets IsLoaded and runs the
        // callback. Later pages are appended as they come.
        if (page == 0) return AddOwn(stage, count, callback);
        callback(FirstOf(stage, count));
    };
    CloudBucket(StageBucket).Query(query, Tied(take));
}

// The player sees his own, also where they are hidden from others or far behind.
void LevelComments::AddOwn(int stage, int count, const Found& callback) {
    const std::string player = Player() == nullptr ? "" : Player()->UserId();
    const CloudQuery query(
        CloudClause::And({CloudClause::Equals("Level", stage), CloudClause::Equals("_owner", player)}));
    CloudBucket(StageBucket).Query(query, Tied([=, this](const CloudObjects& found, const CloudRequestState&) {
                                       Add(stage, found);
                                       Stage& loaded = m_stageCommentMap[stage];
                                       // Add has put the player's own comments at the end. They
                                       // must be sorted to the front before FirstOf cuts the list:
                                       // with 200 others and a count of 20, they would be lost.
                                       loaded.Comments = SortStageComment(std::move(loaded.Comments));
                                       // Where nobody has written yet, somebody may soon.
                                       loaded.IsLoaded = !loaded.Comments.empty();
                                       callback(FirstOf(stage, count));
                                   }));
}

// A comment whose id is known keeps its local copy, with its likes as they are here. New ones go
// to the end in the order of the answer.
void LevelComments::Add(int stage, const CloudObjects& found) {
    List& comments = m_stageCommentMap[stage].Comments;
    for (const auto& comment : found)
        if (std::ranges::find(comments, comment->Id(), &CloudCommentData::Id) == comments.end())
            comments.emplace_back(comment);
}

// The level must have an entry, or at() throws. A negative count becomes 0 before the cast, which
// would otherwise turn it into a huge number; a count above the size gives the whole list.
LevelComments::List LevelComments::FirstOf(int stage, int count) const {
    const List& comments = m_stageCommentMap.at(stage).Comments;
    const auto size = std::min(comments.size(), static_cast<size_t>(std::max(count, 0)));
    return {comments.begin(), comments.begin() + static_cast<std::ptrdiff_t>(size)};
}

LevelComments::List LevelComments::SortStageComment(List comments) {
    constexpr std::ptrdiff_t MostLiked = 4;
    const std::string player = Player() == nullptr ? "" : Player()->UserId();
    std::ranges::stable_sort(comments, std::greater(), &CloudCommentData::Sentiment);
    // Both groups keep the order by likes, since the partition is stable, and `others` is the
    // range behind the player's own. Others with 9, 7, 5, 3, 2 and 1 likes keep the first four;
    // the last two are then ordered by time, so a newer 1 comes before the 2.
    const auto others = std::ranges::stable_partition(
        comments, [&](const CloudCommentData& comment) { return comment.UserId == player; });
    std::ranges::stable_sort(comments.begin(), others.begin(), std::greater(), [](const CloudCommentData& comment) {
        return std::pair(comment.Sentiment, comment.CreateTime.Ticks);
    });
    if (std::ssize(others) > MostLiked)
        std::ranges::stable_sort(others.begin() + MostLiked, others.end(), std::greater(),
                                 [](const CloudCommentData& comment) { return comment.CreateTime.Ticks; });
    return comments;
}

void LevelComments::UploadStageComment(const std::string& text, int stage, const Found& callback,
                                       const engine::Call& onError) {
    if (Player() == nullptr) return onError();
    const auto comment = NewComment(StageBucket, *Player(), text);
    comment->Set("Level", stage);
    comment->Save(Tied([=, this](CloudObject* saved, const CloudRequestState&) {
        if (saved == nullptr) return onError();
        CloudCommentData written(comment);
        written.CreateTime = GlobalVars::ServerTime();
        if (Player() != nullptr) written.UserId = Player()->UserId();
        // IsLoaded isn't touched, so a level that was never loaded is still fetched on the next
        // request. Add then finds this comment by its id and doesn't repeat it.
        List& comments = m_stageCommentMap[stage].Comments;
        comments.insert(comments.begin(), written);
        if (const auto count = m_stageCommentCounts.find(stage); count != m_stageCommentCounts.end()) {
            count->second->Set("Count", count->second->Get<int>("Count") + 1);
            count->second->Save();
        }
        callback(List(comments));
    }));
}

// Does nothing unless a player is there and the id is in this level's list. The like counts here
// at once, without waiting for the back end.
void LevelComments::SentimentComment(int stage, const std::string& id) {
    List& comments = m_stageCommentMap[stage].Comments;
    const auto comment = std::ranges::find(comments, id, &CloudCommentData::Id);
    if (Player() == nullptr || comment == comments.end()) return;
    ++comment->Sentiment;
    comment->Save();
}

void LevelComments::UploadChallangeComment(const std::string& text, int room, int rank, int score,
                                           const engine::Call& onSuccess, const engine::Call& onError) {
    if (Player() == nullptr) return onError();
    const auto comment = NewComment(ChallengeBucket, *Player(), text);
    comment->Set("Rank", rank);
    comment->Set("Score", score);
    comment->Set("RoomId", room);
    // The day is part of the record because GetChallangeComments looks for room and day together.
    comment->Set("ChallengeDay", GlobalVars::ServerTime().Date().ToIso() + "Z");
    comment->Save(engine::Free(
        [=](CloudObject* saved, const CloudRequestState&) { (saved == nullptr ? onError : onSuccess)(); }));
}

void LevelComments::GetChallangeComments(int room, const Found& callback, const engine::Call& onError) {
    if (Player() == nullptr) return onError();
    const CloudQuery query(
        CloudClause::And({CloudClause::Equals("RoomId", room),
                          CloudClause::Equals("ChallengeDay", ChallengeResults::DayToRank(*Player()))}));
    const auto take = [=, this](const CloudObjects& found, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return onError();
        // Cleared only after a successful answer, so a failed request leaves the earlier list for
        // those who read Comments directly.
        Comments.clear();
        for (const auto& comment : found) Comments.emplace_back(comment);
        std::ranges::stable_sort(Comments, std::greater(), &CloudCommentData::Score);
        callback(List(Comments));
    };
    CloudBucket(ChallengeBucket).Query(query, Tied(take));
}

/*
 * Chooses comments from what LevelComments loads and keeps the little state behind that choice.
 * Loading and sending go through LevelComments::Instance, which must exist by then. The ids of
 * shown and liked comments go to DB, while the score limits come from a config that the
 * constructor reads.
 */
#include "social/LevelCommentManager.h"

#include <algorithm>

#include "core/DB.h"
#include "core/TypeExtend.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "social/Player.h"

using engine::Localization::Get;

namespace {

CloudCommentData Placeholder(const char* text, const char* name) {
    CloudCommentData comment;
    comment.Comment = Get(text);
    if (name != nullptr) comment.DisplayName = Get(name);
    return comment;
}

// A place outside the list, be it negative or 0 in an empty list, gives the placeholder, so
// callers needn't check the size.
CloudCommentData At(const LevelComments::List& comments, int place) {
    const bool isThere = place >= 0 && place < static_cast<int>(comments.size());
    return isThere ? comments[static_cast<size_t>(place)] : Placeholder("LevelCommentChallengeEmpty", nullptr);
}

}  // namespace

LevelCommentManager::LevelCommentManager() {
    CapsConfig::LoadConfigFile("LevelCommentScores", [this](const std::vector<std::string>& fields) {
        // A row is a level and its least score; a shorter one throws.
        if (fields.size() < 2) throw engine::Error("a field is missing");
        m_levelCommentScores[TypeExtend::ToInt(fields[0])] = TypeExtend::ToInt(fields[1]);
    });
}

void LevelCommentManager::GetCommentNum(int level, const engine::Callback<void(int count)>& callback) {
    LevelComments::Instance->GetStageCommentCount(level, callback, {});
}

void LevelCommentManager::GetCommentList(int level, int targetNum, const LevelComments::Found& callback) {
    LevelComments::Instance->GetStageComment(level, targetNum, callback, {});
}

void LevelCommentManager::GetLevelComment(int level, const One& callback, const engine::Call& onError) {
    const auto choose = [level, callback](LevelComments::List comments) {
        const std::string key = "LevelCommentShowdComments" + std::to_string(level);
        std::vector<std::string> shown = DB::GetStringArray(key);
        // This sorts a copy, so the order in LevelComments stays. With likes 5, 9 and 2, where the
        // 9 was shown before, the order is 9, 5, 2 and the 5 is taken.
        std::ranges::stable_sort(comments, std::greater(), &CloudCommentData::Sentiment);
        const auto next = std::ranges::find_if(
            comments, [&](const CloudCommentData& one) { return std::ranges::find(shown, one.Id) == shown.end(); });
        if (next == comments.end()) return callback(Placeholder("LevelCommentEmpty", "LevelCommentDefaultName"));
        // Noted before the callback runs, so that a callback that asks again at once gets the next
        // comment.
        shown.push_back(next->Id);
        DB::SetStringArray(key, shown);
        callback(*next);
    };
    LevelComments::Instance->GetAllStageComment(level, Tied(choose), onError);
}

void LevelCommentManager::GetChallengeComment(int progress, const One& callback) {
    // Progress above 0 ends the test early, so only a request for place 0 uses up the flag. After
    // CommentChallenge, that one request is served from the list loaded before; the next one for
    // place 0 loads again.
    const bool isCached = progress > 0 || std::exchange(m_isSkipRefreshChallengeComment, false);
    if (isCached) return callback(At(LevelComments::Instance->Comments, progress));
    const int room = Player() == nullptr ? 0 : Player()->ChallengeRoomId.Get();
    const auto take = [callback, progress](const LevelComments::List& comments) { callback(At(comments, progress)); };
    LevelComments::Instance->GetChallangeComments(room, Tied(take), {});
}

void LevelCommentManager::Comment(int level, const std::string& text, const LevelComments::Found& success,
                                  const engine::Call& error) {
    LevelComments::Instance->UploadStageComment(text, level, success, error);
}

void LevelCommentManager::CommentChallenge(const std::string& text, int rank, int score, const engine::Call& success,
                                           const engine::Call& error) {
    m_isSkipRefreshChallengeComment = true;
    const int room = Player() == nullptr ? 0 : Player()->ChallengeRoomId.Get();
    LevelComments::Instance->UploadChallangeComment(text, room, rank, score, success, error);
}

void LevelCommentManager::Sentiment(int level, const std::string& commentId) {
    LevelComments::Instance->SentimentComment(level, commentId);
    m_sentimentedComments.insert(commentId);
    DB::SetStringArray("LevelCommentSentimentedComments", {m_sentimentedComments.begin(), m_sentimentedComments.end()});
}

bool LevelCommentManager::CheckPositiveComment(int stage, int score) {
    constexpr int Pause = 2;
    if (stage <= 0 || stage > CapsConfig::Instance->TotalStageCount) return false;
    const auto least = m_levelCommentScores.find(stage);
    if (least == m_levelCommentScores.end() || score < least->second) return false;
    // With 10 as the last stage, 10, 11 and 12 are refused, while 9 is accepted without moving the
    // mark. 13 passes this line and becomes the new mark.
    if (stage <= m_lastStage + Pause) return stage < m_lastStage;
    m_lastStage = stage;
    return true;
}

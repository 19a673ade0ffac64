// What players write about levels and about the day's challenge, as the back end has it. Others' comments are loaded
// 200 at a time, and stay for the whole run. Each operation ends with one of its actions, where it is given.
//
//     LevelComments::Instance->GetAllStageComment(12, Tied([this](const auto& comments) { Show(comments); }), {});
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudObject.h"
#include "engine/base/Life.h"

struct CloudCommentData {
    CloudCommentData() = default;
    explicit CloudCommentData(std::shared_ptr<CloudObject> data);

    std::shared_ptr<CloudObject> m_data;  // none for a text of the game's own
    std::string Id;
    std::string DisplayName;
    std::string UserId;
    int Sentiment = 0;  // how many like it
    std::string Comment;
    std::string HeadUrl;
    int CommentState = 0;
    int Rank = 0, Score = 0;  // in the challenge
    engine::DateTime CreateTime;
    int Level = 0;

    // Sends the likes.
    void Save() const;
};

class LevelComments : public engine::Living {
public:
    static inline LevelComments* Instance = nullptr;
    LevelComments();
    ~LevelComments();

    using List = std::vector<CloudCommentData>;
    using Found = engine::Callback<void(const List& comments)>;

    List Comments;  // of the challenge's room, when they were last asked for

    // -1 where the level had no count, and gets none.
    void GetStageCommentCount(int stage, const engine::Callback<void(int count)>& callback,
                              const engine::Call& onError);
    // All comments of the level that are known, or the first 200.
    void GetAllStageComment(int stage, const Found& callback, const engine::Call& onError);
    // The first ones, at most so many. The player's own come first, then the four that are liked most, then the newest.
    void GetStageComment(int stage, int count, const Found& callback, const engine::Call& onError);
    // Hands over the level's comments with the new one.
    void UploadStageComment(const std::string& text, int stage, const Found& callback, const engine::Call& onError);
    // One like more, for a comment that has been loaded.
    void SentimentComment(int stage, const std::string& id);
    static List SortStageComment(List comments);

    void UploadChallangeComment(const std::string& text, int room, int rank, int score, const engine::Call& onSuccess,
                                const engine::Call& onError);
    // The day's comments of a room, the best player's first.
    void GetChallangeComments(int room, const Found& callback, const engine::Call& onError);

private:
    struct Stage {
        List Comments;
        int Pages = 0;  // full ones that were loaded
        bool IsLoaded = false;
    };
    void AddOwn(int stage, int count, const Found& callback);
    void Add(int stage, const CloudObjects& found);
    List FirstOf(int stage, int count) const;

    std::map<int, std::shared_ptr<CloudObject>> m_stageCommentCounts;
    std::map<int, Stage> m_stageCommentMap;
};

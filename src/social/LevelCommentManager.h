// Which comment a player sees, and when he is asked for one: he sees each comment of a level once, those that are liked
// most first. Nothing offers comments today.
//
//     LevelCommentManager::Instance->GetLevelComment(12, Tied([this](const auto& comment) { Show(comment); }), {});
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/BaseManager.h"
#include "core/Stored.h"
#include "social/LevelComments.h"

class LevelCommentManager : public Manager<LevelCommentManager> {
public:
    using One = engine::Callback<void(const CloudCommentData& comment)>;

    LevelCommentManager();

    static bool CheckCommentOpen() { return false; }

    static void GetCommentNum(int level, const engine::Callback<void(int count)>& callback);
    static void GetCommentList(int level, int targetNum, const LevelComments::Found& callback);
    // A comment that wasn't shown on this device yet; a text of the game's own where there is none.
    void GetLevelComment(int level, const One& callback, const engine::Call& onError);
    // The one at a place of the challenge's room, from 0. The first place loads them anew.
    void GetChallengeComment(int progress, const One& callback);

    static void Comment(int level, const std::string& text, const LevelComments::Found& success,
                        const engine::Call& error);
    void CommentChallenge(const std::string& text, int rank, int score, const engine::Call& success,
                          const engine::Call& error);

    void Sentiment(int level, const std::string& commentId);
    // In this run.
    bool IsSentimented(const std::string& id) const { return m_sentimentedComments.contains(id); }

    // Whether to ask the player what he liked about the level that he has won: every third level on his way, where he
    // did well.
    bool CheckPositiveComment(int stage, int score);

private:
    std::map<int, int> m_levelCommentScores;  // the least score that asks, by level; one that isn't there never asks
    std::set<std::string> m_sentimentedComments;
    bool m_isSkipRefreshChallengeComment = false;
    Stored<int> m_lastStage{"LastLevelCommentStage", 0};
};

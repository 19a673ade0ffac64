// What players write about levels, between this game and others at a real back end.
#include "cloud/OnlineGame.h"
#include "server/Backend.h"
#include "social/LevelCommentManager.h"

namespace {

// Writes and reads the comments of a level between one logged-in game and a real back end, where
// another player's part is done by direct requests. The helpers start a call, then run the game
// until a callback has filled an optional, which turns the late answer into a plain return value.
constexpr int Level = 7;

class CommentsTest : public testing::Test {
protected:
    CommentsTest() { EXPECT_TRUE(Game.LogIn()); }

    // A failed upload returns an empty string, a good one the id at the front of the list that the
    // callback gets.
    std::string Write(const std::string& text) {
        std::optional<std::string> first;
        Comments.UploadStageComment(text, Level,
                                    engine::Free([&](const LevelComments::List& all) { first = all.at(0).Id; }),
                                    engine::Free([&] { first.emplace(); }));
        EXPECT_TRUE(Game.Until([&] { return first.has_value(); }));
        return *first;
    }
    std::string Next() {
        std::optional<std::string> text;
        Manager.GetLevelComment(Level, engine::Free([&](const CloudCommentData& one) { text = one.Comment; }),
                                engine::Free([&] { text = "failed"; }));
        EXPECT_TRUE(Game.Until([&] { return text.has_value(); }));
        return *text;
    }

    Backend Server;
    OnlineGame Game{Server.Address()};
    LevelComments Comments;
    LevelCommentManager Manager;
};

CloudCommentData Written(const char* user, int likes, int time) {
    CloudCommentData comment;
    comment.UserId = user;
    comment.Sentiment = likes;
    comment.CreateTime.Ticks = time;
    return comment;
}

}  // namespace

TEST_F(CommentsTest, EachIsSeenOnce) {
    const Backend::Player ann = Server.Join('a');
    const Backend::Reply reply = ann.Ask("POST", "buckets/StageComment/objects",
                                         {{"DisplayName", "Ann"},
                                          {"HeadUrl", "1"},
                                          {"Comment", "hers"},
                                          {"Sentiment", 0},
                                          {"CommentState", 0},
                                          {"Level", Level}});
    ASSERT_EQ(reply.Code, 201);
    // What the player writes first doesn't hide what others have written.
    EXPECT_FALSE(Write("mine").empty());
    // A set, since either comment may come first. If one came twice, the set would hold a single
    // text and differ from the expected pair.
    const std::set<std::string> seen{Next(), Next()};
    EXPECT_EQ(seen, (std::set<std::string>{"hers", "mine"}));
    const std::string none = Next();
    EXPECT_FALSE(seen.contains(none));
    EXPECT_EQ(Next(), none);
}

TEST_F(CommentsTest, TheOwnComeFirstThenTheBestThenTheNewest) {
    const std::string me = Game.login->CurrentUser()->UserId();
    // The player's own leads with 0 likes. Then c has 5, b and f 3, and e 1; b stays before f
    // although f is newer. Without likes the newer goes first: d with time 9 before a with time 1.
    const LevelComments::List sorted =
        LevelComments::SortStageComment({Written("a", 0, 1), Written("b", 3, 2), Written("c", 5, 3), Written("d", 0, 9),
                                         Written(me.c_str(), 0, 4), Written("e", 1, 5), Written("f", 3, 6)});
    std::string order;
    for (const CloudCommentData& one : sorted) order += one.UserId == me ? "me " : one.UserId + " ";
    EXPECT_EQ(order, "me c b f e d a ");
}

TEST_F(CommentsTest, AChallengesCommentIsFoundInItsRoom) {
    bool isWritten = false, isFound = false;
    const auto end = engine::Free([&] { isWritten = true; });
    // Both ends share one callback, so isWritten says that the call is over, not that it worked.
    // The comment found below proves that.
    Comments.UploadChallangeComment("well played", 10'001, -1, 12, end, end);
    EXPECT_TRUE(Game.Until([&] { return isWritten; }));
    Comments.GetChallangeComments(10'001, engine::Free([&](const LevelComments::List&) { isFound = true; }), {});
    EXPECT_TRUE(Game.Until([&] { return isFound; }));
    ASSERT_EQ(Comments.Comments.size(), 1);
    EXPECT_EQ(Comments.Comments[0].Comment, "well played");
}

TEST_F(CommentsTest, OnlyWhoDidWellIsAskedAndRarely) {
    constexpr int Good = 10'000'000;
    EXPECT_FALSE(Manager.CheckPositiveComment(10, 1));
    EXPECT_TRUE(Manager.CheckPositiveComment(10, Good));
    // Level 10 has set the mark: 12 is two levels on and too near, 13 is three on and passes.
    EXPECT_FALSE(Manager.CheckPositiveComment(12, Good));
    EXPECT_TRUE(Manager.CheckPositiveComment(13, Good));
    // An earlier level leaves the mark where it is.
    EXPECT_TRUE(Manager.CheckPositiveComment(7, Good));
    // Two levels after 13, so too near. Had level 7 moved the mark back, 15 would be eight on and
    // pass.
    EXPECT_FALSE(Manager.CheckPositiveComment(15, Good));

    // Without the table no score is good enough.
    engine::Resources::RemoveFolders();
    EXPECT_FALSE(LevelCommentManager().CheckPositiveComment(20, Good));
}

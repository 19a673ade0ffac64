// The search for riddles.
#include "play/AnswerSearch.h"
#include "play/LevelTest.h"

namespace {

class AnswerSearchTest : public LevelTest {
protected:
    AnswerSearch search{game};
};

// Two moves take the six red pieces, in either order; one is to spare.
TEST_F(AnswerSearchTest, FindsWhatWinsWhateverFalls) {
    const auto level = Draw(R"(
        G B Y P G B Y
        B Y P G B Y P
        Y P G B Y P G
        P G R Y P R B
        R R B G R B R
    )");
    level->Seed = 1;
    Target(*level, TBlockColor::Red, 6);
    level->ConstStepLimit = 3;
    const std::vector<AnswerSearch::Moves> answers = search.FindAnswers(level);
    ASSERT_FALSE(answers.empty());
    for (int seed = 1; seed <= 20; ++seed)
        EXPECT_EQ(search.Play(level, answers[0], seed), LevelRunner::Outcome::Won) << "with seed " << seed;

    // With a move more to need, it is no riddle: there is a shorter way.
    level->ConstStepLimit = 4;
    EXPECT_TRUE(search.FindAnswers(level).empty());
    // What only chance can bring is none either.
    Target(*level, TBlockColor::Red, 12);
    EXPECT_TRUE(search.FindAnswers(level).empty());
}

}  // namespace

// The boards of the riddles. The first line of each tells its answer.
#include "play/AnswerSearch.h"
#include "play/LevelTest.h"
#include "play/ShownSwaps.h"

namespace {

class RiddleBoardsTest : public LevelTest {};

TEST_F(RiddleBoardsTest, TheAnswerBringsThreeStarsWhateverFalls) {
    AnswerSearch search(game);
    int boards = 0;
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels"))) {
        const std::string name = file.path().stem();
        if (!name.starts_with("RiddleLevel")) continue;
        SCOPED_TRACE(name);
        ++boards;
        const std::vector<BoardMove> answer = ShownSwaps(file.path());
        const std::shared_ptr<StageData> level = Read(name);
        EXPECT_GT(level->Seed, 0) << "everybody has the same board";
        EXPECT_LT(static_cast<int>(answer.size()), level->StepLimit) << "one move is to spare";
        for (int seed = 1; seed <= 5; ++seed) EXPECT_EQ(search.Play(level, answer, seed), LevelRunner::Outcome::Won);
        EXPECT_EQ(search.Play(level, answer, level->Seed), LevelRunner::Outcome::Won);
        EXPECT_GE(game.Logic.GetProgress(), level->StarScore[2]);
    }
    EXPECT_GT(boards, 0);
}

}  // namespace

// A hasty player rushes through every level; `play-level FILE --rush 300` does so longer.
#include <gtest/gtest.h>

#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "play/LevelRush.h"

class RushTest : public testing::TestWithParam<LevelRush::Pace> {};

TEST_P(RushTest, NoLevelBreaksUnderAHastyPlayer) {
    LevelRunner game(engine::InProject("assets"));
    LevelRush rush(game);
    int levels = 0;
    for (const char* folder : {"/tests/levels", "/assets/levels"})
        for (const auto& file : std::filesystem::directory_iterator(engine::InProject(folder))) {
            if (file.path().stem() == "Endless") continue;
            ++levels;
            const auto read = [&] {
                std::shared_ptr<StageData> level = StageData::CreateStageData();
                level->ReadText(*engine::Files::Read(file.path()));
                return level;
            };
            const int seed = static_cast<int>(std::hash<std::string>()(file.path().stem()) % 1000);
            EXPECT_NO_THROW(rush.Play(read, seed, GetParam())) << file.path() << " with seed " << seed;
        }
    EXPECT_GT(levels, 50);
}

INSTANTIATE_TEST_SUITE_P(Paces, RushTest,
                         testing::Values(LevelRush::Pace::Calm, LevelRush::Pace::Quick, LevelRush::Pace::Frantic));

TEST(LevelRush, TheFirstLevelSinceTheStartPlaysLikeTheNext) {
    LevelRunner game(engine::InProject("assets"));
    LevelRush rush(game);
    const auto play = [&rush] {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadText(*engine::Files::Read(engine::InProject("tests/levels/Endless.txt")));
        constexpr int NoMoveAtFirst = 1000;  // so the board is shuffled at once
        return rush.PlayGame(level, NoMoveAtFirst, LevelRush::Pace::Quick, 60);
    };
    const LevelRush::Record first = play();
    EXPECT_EQ(play(), first);
}

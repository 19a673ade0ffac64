// A hasty player rushes through every level with all pictures; `play-level FILE --rush 300` does so longer.
#include <gtest/gtest.h>

#include "boardview/BoardRehearsal.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "play/LevelRush.h"

namespace {

// One game of each level, by its file.
std::map<std::string, LevelRush::Record> RushThroughAll(const LevelRunner::MakeView& makeView, int frameRate) {
    LevelRunner game(engine::InProject("assets"), makeView);
    LevelRush rush(game);
    std::map<std::string, LevelRush::Record> games;
    for (const char* folder : {"/tests/levels", "/assets/levels"})
        for (const auto& file : std::filesystem::directory_iterator(engine::InProject(folder))) {
            if (file.path().stem() == "Endless") continue;
            std::shared_ptr<StageData> level = StageData::CreateStageData();
            level->ReadText(*engine::Files::Read(file.path()));
            const int seed = static_cast<int>(std::hash<std::string>()(file.path().stem()) % 1000);
            EXPECT_NO_THROW(games[file.path()] =
                                rush.PlayGame(level, seed, static_cast<LevelRush::Pace>(seed % 3), frameRate))
                << file.path() << " with seed " << seed;
        }
    return games;
}

// Every piece can be seen, and nobody who looks on changes the game.
TEST(BoardRehearsal, ShowsWhatAHastyPlayerDoes) {
    const auto unseen = RushThroughAll({}, 60);
    const auto seen = RushThroughAll(
        [] { return std::make_unique<BoardRehearsal>(engine::InProject("assets"), engine::InBuild("assets/atlas")); },
        30);
    for (const auto& [level, game] : unseen) EXPECT_TRUE(seen.at(level) == game) << level;
}

}  // namespace

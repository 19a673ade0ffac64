// A level plays on the screen exactly as it does in the terminal.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>

#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/LevelCommands.h"
#include "engine/app/Driver.h"
#include "engine/app/DriverCommands.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "play/LevelRunner.h"

namespace {

std::shared_ptr<StageData> ReadLevel(const std::string& path) {
    std::ifstream file(path);
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    level->ReadText(std::string(std::istreambuf_iterator<char>(file), {}));
    return level;
}

// Gives for example "12 moves left, 340 points" or "won, 900 points". The script carries this text
// after `rest`, so the wording must agree with what the game on the screen reports.
std::string StateOf(const LevelRunner& game) {
    const std::string points = std::to_string(game.Logic.GetProgress()) + " points";
    switch (game.LevelOutcome()) {
        case LevelRunner::Outcome::Won:
            return "won, " + points;
        case LevelRunner::Outcome::Lost:
            return "lost, " + points;
        default:
            return std::to_string(game.MovesLeft()) + " moves left, " + points;
    }
}

// Plays by hints without a screen, and answers a script that must come to the same after every move.
std::string ScriptOf(const std::string& path, int moves) {
    LevelRunner game(engine::InProject("assets"));
    const std::shared_ptr<StageData> level = ReadLevel(path);
    // The script names only the file, so the seed has to be the one written there; with another
    // the two games would get different boards.
    game.Start(level, level->Seed);
    std::ostringstream script;
    script << "start level=" << path << " size=640x1136\nrest \"" << StateOf(game) << "\"\n";
    for (int i = 0; i < moves && game.LevelOutcome() == LevelRunner::Outcome::Running; ++i) {
        // Read before the swap changes the board. Without a hint, value() throws and the test
        // fails.
        const auto [from, to] = game.Logic.HelpMove().value();
        if (!game.SwapByHint()) throw std::runtime_error("the hint is no move");
        script << "swap " << from.x << " " << from.y << " " << to.x << " " << to.y << "\nrest \"" << StateOf(game)
               << "\"\n";
    }
    return script.str();
}

// What the game had to do without, a line each: pictures, sounds, texts, templates.
std::string MissingAssets(const std::string& log) {
    std::istringstream lines(log);
    std::string missing;
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("error: no ")) missing += line + "\n";
    return missing;
}

// Plays at most 60 moves without a screen, then lets the driver repeat them in a real game and
// compare the state after each one.
void ExpectSameGame(const std::string& path) {
    engine::RegisterDriverCommands();
    RegisterLevelCommands();
    std::istringstream script(ScriptOf(path, 60));
    // Begins after ScriptOf, so the log holds only what the game on the screen writes.
    testing::internal::CaptureStderr();
    const bool same = engine::Driver::Run(script, path, [](const engine::Launch& launch) {
        return Game::ForScript({engine::InProject("assets"), engine::InBuild("assets")}, launch);
    });
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_TRUE(same) << path << "\n" << log;
    EXPECT_EQ(MissingAssets(log), "") << path;
}

// The names of the levels in a folder of the project.
std::vector<std::string> LevelsIn(const std::filesystem::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(engine::InProject(folder)))
        names.push_back(entry.path().stem());
    // A directory is listed in no fixed order; sorting keeps the order of the tests the same
    // everywhere.
    std::ranges::sort(names);
    return names;
}

// GoogleTest takes only letters, digits and underscores in such names, so level files have to be
// named that way.
constexpr auto NameOfLevel = [](const testing::TestParamInfo<std::string>& info) { return info.param; };

class LevelOnScreen : public testing::TestWithParam<std::string> {};

TEST_P(LevelOnScreen, PlaysAsInTheTerminal) {
    ExpectSameGame(engine::InProject("tests/levels/") + GetParam() + ".txt");
}

INSTANTIATE_TEST_SUITE_P(Levels, LevelOnScreen, testing::ValuesIn(LevelsIn("tests/levels")), NameOfLevel);

class ShippedLevelOnScreen : public testing::TestWithParam<std::string> {};

// To its end, won or lost. A board that is new each time gets a seed here.
TEST_P(ShippedLevelOnScreen, PlaysAsInTheTerminal) {
    const engine::TemporaryFolder folder;
    const std::string name = GetParam() + ".txt";
    std::ifstream file(engine::InProject("assets/levels/") + name);
    std::string text(std::istreambuf_iterator<char>(file), {});
    const size_t seed = text.find("\nSeed");
    // Replaces from the newline before Seed up to the one that ends the line, which stays. In
    // "\nSeed\t0\nX" those are positions 0 and 7, so seven characters become "\nSeed\t7". A last
    // line without a newline is replaced up to the end of the text.
    if (seed != std::string::npos) text.replace(seed, text.find('\n', seed + 1) - seed, "\nSeed\t7");
    const std::filesystem::path copy = folder / name;
    // The unnamed stream closes at the end of the statement, so the copy is complete before it is
    // read.
    std::ofstream(copy) << text;
    ExpectSameGame(copy);
}

INSTANTIATE_TEST_SUITE_P(Levels, ShippedLevelOnScreen, testing::ValuesIn(LevelsIn("assets/levels")), NameOfLevel);

}  // namespace

// A level plays on the screen exactly as it does in the terminal.
#include <fstream>
#include <iterator>
#include <sstream>

#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/LevelCommands.h"
#include "engine/app/Driver.h"
#include "engine/app/DriverCommands.h"
#include "play/LevelRunner.h"

namespace {

std::shared_ptr<StageData> ReadLevel(const std::string& path) {
    std::ifstream file(path);
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    level->ReadText(std::string(std::istreambuf_iterator<char>(file), {}));
    return level;
}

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
    LevelRunner game(PROJECT_ROOT "/assets");
    const std::shared_ptr<StageData> level = ReadLevel(path);
    game.Start(level, level->Seed);
    std::ostringstream script;
    script << "start level=" << path << " size=640x1136\nrest \"" << StateOf(game) << "\"\n";
    for (int i = 0; i < moves && game.LevelOutcome() == LevelRunner::Outcome::Running; ++i) {
        const auto [from, to] = game.Logic.HelpMove();
        if (!game.SwapByHint()) throw std::runtime_error("the hint is no move");
        script << "swap " << from.x << " " << from.y << " " << to.x << " " << to.y << "\nrest \"" << StateOf(game)
               << "\"\n";
    }
    return script.str();
}

class LevelOnScreen : public testing::TestWithParam<const char*> {};

TEST_P(LevelOnScreen, PlaysAsInTheTerminal) {
    engine::RegisterDriverCommands();
    RegisterLevelCommands();
    std::istringstream script(ScriptOf(std::string(PROJECT_ROOT "/tests/app/levels/") + GetParam() + ".txt", 40));
    const auto makeGame = [](const engine::Launch& launch) {
        return std::make_shared<Game>(Game::Folders{PROJECT_ROOT "/assets", BINARY_ROOT "/assets"}, launch, true);
    };
    EXPECT_TRUE(engine::Driver::Run(script, "level", makeGame));
}

INSTANTIATE_TEST_SUITE_P(Levels, LevelOnScreen,
                         testing::Values("PortalsAndNuts", "Belt", "Doors", "Viruses", "Bottles", "Chests",
                                         "Chocolate"),
                         [](const auto& info) { return info.param; });

}  // namespace

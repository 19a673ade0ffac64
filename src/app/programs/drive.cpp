// Plays the game from a script, without a display: drive SCRIPT, or `drive -` and line by line
#include <fstream>
#include <iostream>

#include "app/AdsCommand.h"
#include "app/ClimbCommand.h"
#include "app/EventCommands.h"
#include "app/FriendCommands.h"
#include "app/Game.h"
#include "app/LevelCommands.h"
#include "app/PlayerCommands.h"
#include "app/ServerCommands.h"
#include "app/ServiceCommands.h"
#include "app/StoreCommands.h"
#include "app/WindowCommands.h"
#include "engine/app/Driver.h"
#include "engine/app/DriverCommands.h"
#include "engine/base/Place.h"

// Registers the commands before the driver reads the first line, then hands it the script and a
// function that makes the game. The exit status is 0 when the run succeeds or help was asked for,
// 1 when the run reports failure, and 2 for wrong arguments or a script that can't be opened.
int main(int argc, char** argv) {
    engine::RegisterDriverCommands();
    RegisterAdsCommand();
    RegisterClimbCommand();
    RegisterEventCommands();
    RegisterFriendCommands();
    RegisterLevelCommands();
    RegisterPlayerCommands();
    RegisterServerCommands();
    RegisterServiceCommands();
    RegisterStoreCommands();
    RegisterWindowCommands();
    const bool asksForHelp = argc == 2 && argv[1] == std::string("--help");
    if (argc != 2 || asksForHelp) {
        std::cout << engine::Driver::Usage();
        return asksForHelp ? 0 : 2;
    }
    const bool isTyped = argv[1] == std::string(engine::Driver::Typed);
    // Opened even when lines are typed; the failed stream then does no harm, since the check below
    // looks only at the stream that was chosen.
    std::ifstream file(argv[1]);
    std::istream& script = isTyped ? std::cin : file;
    if (!script) {
        std::cerr << "there is no script " << argv[1] << '\n';
        return 2;
    }
    const auto makeGame = [](const engine::Launch& launch) {
        // Store and server are set up from the launch's profile before the game is constructed.
        ReopenStore(launch.Profile);
        RestoreServer(launch.Profile);
        const Game::Folders folders{engine::InProject("assets"), engine::InBuild("assets")};
        return Game::ForScript(folders, launch);
    };
    return engine::Driver::Run(script, argv[1], makeGame) ? 0 : 1;
}

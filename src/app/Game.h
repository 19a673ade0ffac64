// One run of the game, from the engine's start to a proper end.
#pragma once

#include <memory>

#include "app/VornicAppLaucher.h"
#include "engine/app/Program.h"

class Game {
public:
    struct Folders {
        std::filesystem::path Assets;  // what people wrote
        std::filesystem::path Built;   // what the build made of it
    };

    // `launch` may name the title (CurSkin=Dunmarra), change any of its build settings, and go straight into a level
    // (level=7, or level=FILE); events=FILE writes down what is reported. Hidden: without a display.
    Game(const Folders& folders, const engine::Launch& launch, bool isHidden);
    ~Game();

    // For a script of the driver: hidden, and with its first screen up.
    static std::shared_ptr<Game> ForScript(const Folders& folders, const engine::Launch& launch);

    // Until the player quits.
    void Run() { m_program.Run(); }

private:
    engine::Program m_program;
    VornicAppLaucher m_launcher;
};

// The engine as one running program: it opens what a run needs, in order, hooks everything into the main loop, and
// closes it again. The game is set up between making it and running it.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/app/Launch.h"

namespace engine {

class Window;

class Program {
public:
    struct Options {
        std::string Name;              // the window's title
        std::string Id;                // names the user's profile folder
        std::filesystem::path Assets;  // what people wrote
        std::filesystem::path Built;   // what the build made of it: atlases and sounds
        bool Hidden = false;           // without display and sound, and with secrets in the profile alone
        bool IsWide = false;           // the window lies, where the run names no size
        // Whose numbers in the key store tell how far the player is; the first one counts most.
        std::vector<std::string> ProgressKeys = {};
    };
    Program(const Options& options, const Launch& launch);
    // Runs the steps of Quit, if nobody has, and stops jobs, requests and routines.
    ~Program();
    Program(const Program&) = delete;

    // Until somebody asks to quit.
    void Run();

private:
    std::unique_ptr<Window> m_window;
};

}  // namespace engine

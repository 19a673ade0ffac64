// The game. Arguments are words as "size=1080x1920", any build setting by its name, and "--level 7" (or level=7).
#include "app/Game.h"

#include <cstdio>

#include "engine/app/Window.h"
#include "engine/base/Place.h"

int main(int argc, char** argv) {
    try {
        std::vector<std::string> words(argv + 1, argv + argc);
        for (size_t i = 0; i + 1 < words.size(); ++i) {
            if (words[i] != "--level") continue;
            words[i] = "level=" + words[i + 1];
            words.erase(words.begin() + static_cast<std::ptrdiff_t>(i) + 1);
        }
        Game({engine::InProject("assets"), engine::InBuild("assets")}, engine::Launch::Read(words), false).Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        engine::Window::Tell("Dunmarra", error.what());
        return 1;
    }
}

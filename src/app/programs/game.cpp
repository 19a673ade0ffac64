// The game. Arguments are words as "size=1080x1920" or any build setting by its name.
#include "app/Game.h"

#include <cstdio>

int main(int argc, char** argv) {
    try {
        const std::vector<std::string> words(argv + 1, argv + argc);
        Game({PROJECT_ROOT "/assets", BINARY_ROOT "/assets"}, engine::Launch::Read(words), false).Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

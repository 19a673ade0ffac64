// Plays recipes into sound files: sounds RECIPE FOLDER

#include <cstdio>
#include <exception>

#include "SoundFile.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: sounds RECIPE FOLDER\n");
        return 2;
    }
    try {
        const std::filesystem::path folder = arguments[2];
        std::filesystem::create_directories(folder);
        // The recipe is read whole before the loop starts, so a mistake in it leaves an empty
        // folder at most; a later failure leaves the files already written.
        for (const Score& score : ReadRecipe(arguments[1])) WriteSound(Render(score), folder, score.Name);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

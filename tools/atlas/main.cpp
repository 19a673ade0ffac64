// Makes the game's atlases from the drawings in assets/art.
//   atlas FAMILY.pictures OUTPUT-FOLDER          draws and packs a family, with a list of the files it read
//   atlas --sheet FAMILY.pictures FILE.png [WORD...]  draws the pictures (whose names contain a word) on one sheet
#include <fstream>
#include <iostream>

#include <malloc.h>

#include "Atlas.h"
#include "Sheet.h"

namespace {

// A file's name as rules write it.
std::string InRule(const std::filesystem::path& file) {
    std::string name;
    for (const char letter : file.string()) name += letter == ' ' ? "\\ " : std::string(1, letter);
    return name;
}

// The rule that tells the build which files the family depends on.
void WriteDependencies(const std::filesystem::path& folder, const Manifest& manifest, const DrawingReader& drawings) {
    std::ofstream stream(folder / (manifest.Family() + ".d"));
    stream << InRule(folder / (manifest.Family() + ".json")) << ":";
    for (const auto& file : manifest.Files()) stream << " \\\n " << InRule(file);
    for (const auto& file : drawings.Files()) stream << " \\\n " << InRule(file);
    stream << '\n';
}

int Run(const std::vector<std::string>& arguments) {
    const bool sheet = !arguments.empty() && arguments[0] == "--sheet";
    if (arguments.size() < (sheet ? 3 : 2)) {
        std::cerr << "usage: atlas FAMILY.pictures OUTPUT-FOLDER\n"
                     "       atlas --sheet FAMILY.pictures FILE.png [WORD...]\n";
        return 2;
    }
    const std::filesystem::path source = arguments[sheet ? 1 : 0];
    const Manifest manifest(source);
    DrawingReader drawings(source.parent_path());
    if (sheet) {
        WriteSheet(manifest, drawings, {arguments.begin() + 3, arguments.end()}, arguments[2]);
    } else {
        Atlas(manifest, drawings).Write(arguments[1]);
        WriteDependencies(arguments[1], manifest, drawings);
    }
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    // Each filter of a drawing takes large surfaces and gives them back. Getting their memory from the system every
    // time takes longer than drawing.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    try {
        return Run({argv + 1, argv + argc});
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}

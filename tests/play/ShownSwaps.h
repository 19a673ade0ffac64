// The first line of a level file tells the swaps that show what is new in it, or solve it, in their order: "4,3 to
// 4,4".
#pragma once

#include <filesystem>
#include <regex>
#include <vector>

#include "board/GameArea.h"
#include "engine/services/Files.h"

inline std::vector<BoardMove> ShownSwaps(const std::filesystem::path& file) {
    const std::string text = *engine::Files::Read(file);
    const std::string line = text.substr(0, text.find('\n'));
    static const std::regex Swap("([0-8]),([0-8]) to ([0-8]),([0-8])");
    std::vector<BoardMove> swaps;
    for (std::sregex_iterator it(line.begin(), line.end(), Swap), end; it != end; ++it) {
        const auto number = [&](size_t group) { return (*it)[group].str()[0] - '0'; };
        swaps.push_back({{number(1), number(2)}, {number(3), number(4)}});
    }
    return swaps;
}

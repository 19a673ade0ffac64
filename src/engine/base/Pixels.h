// A picture in memory.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

struct Pixels {
    int Width = 0, Height = 0;
    std::vector<uint8_t> Bytes;  // red, green, blue, alpha (not multiplied in); rows from the top

    bool Empty() const { return Width == 0; }
};

}  // namespace engine

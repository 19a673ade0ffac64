// Windows number their parts from 1 on, and count them from 0.
#pragma once

#include <string>

// The name of such a part: PartName("Star", 0) is "Star1".
inline std::string PartName(const char* before, int index) {
    return before + std::to_string(index + 1);
}

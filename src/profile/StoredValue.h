// Values of the key store that could be unreadable. Such a value is logged and counts as missing, so that it neither
// keeps the player out nor takes other values with it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"

class StoredValue {
public:
    // 0 where there is none.
    static int64_t Long(const std::string& key);
    // At least so many numbers; zeros where there are none.
    static std::vector<int> IntArray(const std::string& key, int size);
    // A moment kept as text; the first of all times where there is none.
    static engine::DateTime Date(const std::string& key);
};

// What is reported of a level that has ended.
#pragma once

#include <string>

#include "core/GA.h"
#include "play/LevelResult.h"

struct LevelReports {
    // The number as reports have it: "007".
    static std::string Number(int number);
    // The name of the chosen level: "NormalStage007".
    static std::string NameOfLevel();
    static GA::Parameters Details(const LevelResult& result, double playCount, double coins, int usedItems);
};

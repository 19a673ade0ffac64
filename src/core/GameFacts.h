// What the core must know of the rooms beside and above it. Each of them sets its own answer when it starts; until then
// a new player without a back end answers. Main thread only.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

class StatisticsData;

struct GameFacts {
    // The player.
    static inline std::function<int()> Coins = [] { return 0; };
    static inline std::function<int()> StageAvailableCount = [] { return 1; };
    static inline std::function<int()> FinishedStageCount = [] { return 0; };
    static inline std::function<float()> PurchaseInTotal = [] { return 0.0f; };
    // The lifetime statistics; null until they are loaded.
    static inline std::function<StatisticsData*()> GameStatistics = [] { return nullptr; };
    static inline std::function<int()> RiddleCount = [] { return 0; };

    // The back end.
    static inline std::function<std::optional<std::string>(const std::string& fileName)> DownloadedText =
        [](const std::string&) { return std::nullopt; };
    static inline std::function<int(std::string_view flag, int otherwise)> ServerFlag =
        [](std::string_view, int otherwise) { return otherwise; };
    static inline std::function<engine::DateTime()> ServerTime;  // empty: the device's clock

    // The screen.
    static inline std::function<bool(std::string_view window)> IsWindowVisible = [](std::string_view) { return false; };
};

// The log of everything about the back end.
#pragma once

#include <string_view>

#include "engine/base/Log.h"

class CloudLog {
public:
    static void Log(std::string_view message) { engine::Log::Info(message); }
    static void LogWarning(std::string_view message) { engine::Log::Info(message); }
    static void LogError(std::string_view message) { engine::Log::Error(message); }
};
